/** A file that is known by its place only, as on phones. */
interface LocatedFile {
  readonly uri: string;
  readonly type?: string;
}

/** A file that gives its bytes when they are asked for. */
interface ReadableFile {
  readonly type?: string;
  bytes(): Promise<Uint8Array>;
}

export type PlatformFile = Blob | LocatedFile | ReadableFile;

/** What a form of the platform takes for a file. */
export type FilePart =
  | Blob
  | { readonly uri: string; readonly name: string; readonly type: string }
  | { readonly name: string; readonly type: string; bytes(): Promise<Uint8Array> };

export function multipartFilePart(file: PlatformFile, name: string, mediaType?: string): FilePart {
  if (file instanceof Blob) return file;
  const type = mediaType ?? file.type ?? 'application/octet-stream';
  if ('uri' in file) {
    // The name ends up in a header, which carries nothing but plain characters.
    const isPlain = /^[\x20-\x7e]*$/.test(name);
    return { uri: file.uri, name: isPlain ? name : encodeURIComponent(name), type };
  }
  return { name, type, bytes: () => file.bytes() };
}
