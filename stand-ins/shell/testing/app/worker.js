// Answers an array of numbers with its sum over the first message's port, then exits with code 3.
process.parentPort.once('message', ({ ports: [port] }) => {
  port.on('message', ({ data }) => {
    port.postMessage(data.reduce((sum, value) => sum + value, 0));
    setTimeout(() => process.exit(3), 50);
  });
  port.start();
});
