import { createHash, randomBytes, X509Certificate } from 'node:crypto';
import { mkdir, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';

/**
 * What makes others believe the stand-in server: it signs certificates for this machine's loopback
 * address, and the tokens of its sessions. Made at first use and kept, so that a browser that
 * trusts it once goes on doing so, and people stay signed in when the server restarts.
 */
interface Authority {
  /** The file with its certificate, for `NODE_EXTRA_CA_CERTS` and the like. */
  readonly certificatePath: string;
  /** SHA-256 of its public key in base64, for Chromium's `--ignore-certificate-errors-spki-list`. */
  readonly spkiHash: string;
  readonly tokenKey: Buffer;
  /** A new certificate for 127.0.0.1 and localhost, in the form that `https` takes. */
  issue(): Promise<{ key: string; cert: string }>;
}

const AUTHORITY_FOLDER = '.cache/stand-ins/authority';

const DAY_MS = 86_400_000;
const AUTHORITY_LIFE_MS = 3650 * DAY_MS;
/** A server runs for hours; its certificate is made anew at each start. */
const CERTIFICATE_LIFE_MS = 90 * DAY_MS;

const FILES = { certificate: 'certificate.pem', key: 'key.pem', tokenKey: 'token-key' };

export async function openAuthority(folder = AUTHORITY_FOLDER): Promise<Authority> {
  const place = resolve(folder);
  const certificatePath = join(place, FILES.certificate);
  const certificate = await readFile(certificatePath, 'utf8').catch(async () => {
    await found(place);
    return readFile(certificatePath, 'utf8');
  });
  const key = await readFile(join(place, FILES.key), 'utf8');
  const publicKey = new X509Certificate(certificate).publicKey;
  return {
    certificatePath,
    spkiHash: createHash('sha256')
      .update(publicKey.export({ type: 'spki', format: 'der' }))
      .digest('base64'),
    tokenKey: await readFile(join(place, FILES.tokenKey)),
    issue: () => issue({ key, cert: certificate }),
  };
}

/**
 * Several processes may start at once. Each makes a whole folder, and the first to move its own
 * into place wins; the others throw theirs away.
 */
async function found(place: string): Promise<void> {
  await mkdir(dirname(place), { recursive: true });
  const draft = await mkdtemp(`${place}-`);
  const made = await certify('Quorvel stand-in authority', AUTHORITY_LIFE_MS, [
    { name: 'basicConstraints', cA: true, critical: true },
    { name: 'keyUsage', keyCertSign: true, cRLSign: true, critical: true },
  ]);
  await writeFile(join(draft, FILES.key), made.key, { mode: 0o600 });
  await writeFile(join(draft, FILES.tokenKey), randomBytes(32), { mode: 0o600 });
  await writeFile(join(draft, FILES.certificate), made.cert);
  await rename(draft, place).catch(() => rm(draft, { recursive: true }));
}

async function issue(ca: { key: string; cert: string }): Promise<{ key: string; cert: string }> {
  const made = await certify(
    '127.0.0.1',
    CERTIFICATE_LIFE_MS,
    [
      { name: 'basicConstraints', cA: false },
      { name: 'keyUsage', digitalSignature: true },
      { name: 'extKeyUsage', serverAuth: true },
      {
        name: 'subjectAltName',
        altNames: [
          { type: 7, ip: '127.0.0.1' },
          { type: 2, value: 'localhost' },
        ],
      },
    ],
    ca,
  );
  // The authority comes along in the chain: Chromium looks there for the key that it was told of.
  return { key: made.key, cert: `${made.cert}\n${ca.cert}` };
}

type Extensions = NonNullable<
  NonNullable<Parameters<typeof import('selfsigned').generate>[1]>['extensions']
>;

async function certify(
  name: string,
  lifeMs: number,
  extensions: Extensions,
  ca?: { key: string; cert: string },
): Promise<{ key: string; cert: string }> {
  // Loading it takes longer than all the rest of a start, and most starts don't need it.
  const { generate } = await import('selfsigned');
  const now = Date.now();
  const made = await generate([{ name: 'commonName', value: name }], {
    keyType: 'ec',
    algorithm: 'sha256',
    notBeforeDate: new Date(now - DAY_MS),
    notAfterDate: new Date(now + lifeMs),
    extensions,
    ...(ca && { ca }),
  });
  return { key: made.private, cert: made.cert };
}
