export interface FileFilter {
  name: string;
  extensions: string[];
}

export interface OpenOptions {
  filters?: FileFilter[] | undefined;
  maxSizeBytes?: number | undefined;
}

export interface SaveOptions {
  defaultPath?: string | undefined;
  filters?: FileFilter[] | undefined;
  content: string;
}

/** A file that the user picked, with its whole content. */
export interface OpenedFile {
  fileName: string;
  filePath: string;
  fileSize: number;
  fileBase64: string;
}
