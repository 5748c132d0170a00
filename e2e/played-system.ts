/**
 * The environment in which the application takes this computer for one with another system. What
 * belongs to one system alone has a test that names it, and passes on every computer.
 */
export function playedSystem(platform: 'darwin' | 'win32'): Record<string, string> {
  const code = `Object.defineProperty(process,"platform",{value:"${platform}"})`;
  const played = `--import=data:text/javascript,${encodeURIComponent(code)}`;
  return { NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ''} ${played}` };
}
