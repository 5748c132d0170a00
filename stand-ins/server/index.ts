import { parseArgs } from 'node:util';
import { LOGIN, SMS_CODE } from './seed';
import { startServer } from './server';

const { values } = parseArgs({
  options: { port: { type: 'string', default: '3000' }, tls: { type: 'boolean', default: false } },
});

const { url, caCertificate, areas } = await startServer({
  port: Number(values.port),
  tls: values.tls,
}).catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});

areas.statistics.countInstalls();
areas.updates.publish();

// The first line is for the program that started this one, the second for people.
console.log(JSON.stringify({ url, login: LOGIN, smsCode: SMS_CODE, caCertificate }));
console.log(
  `Stand-in server: ${url}\n` +
    `Sign in with ${LOGIN.phone} and the password ${LOGIN.password}, ` +
    `or press 获取验证码 for any mobile number and enter the code ${SMS_CODE}.`,
);
