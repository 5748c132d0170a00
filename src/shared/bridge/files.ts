export interface FileFilter {
  name: string;
  extensions: string[];
}

/** A file that the user picked, with its whole content. */
export interface OpenedFile {
  fileName: string;
  filePath: string;
  fileSize: number;
  fileBase64: string;
}
