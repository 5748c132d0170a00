/** Runs in a page's own world: the core decides who hears the system, as in the real shell. */

/** Base64 of what the loudspeakers play, empty for silence; null refuses. */
type Grant = string | null;

const globals = globalThis as unknown as {
  standInShellAskDisplay(nothing: ''): void;
  standInShellGrantDisplay(grant: Grant): void;
};

async function getDisplayMedia(): Promise<MediaStream> {
  const grant = await new Promise<Grant>((resolve) => {
    globals.standInShellGrantDisplay = resolve;
    globals.standInShellAskDisplay('');
  });
  if (grant === null) throw new DOMException('Permission denied', 'NotAllowedError');
  const context = new AudioContext({ sinkId: { type: 'none' } } as AudioContextOptions);
  const loopback = context.createMediaStreamDestination();
  const bytes = Uint8Array.from(atob(grant), (character) => character.charCodeAt(0));
  const source = grant
    ? new AudioBufferSourceNode(context, { buffer: await context.decodeAudioData(bytes.buffer) })
    : new ConstantSourceNode(context, { offset: 0 });
  source.connect(loopback);
  source.start();
  return loopback.stream;
}

if (navigator.mediaDevices) navigator.mediaDevices.getDisplayMedia = getDisplayMedia;
