/** The files by which installed copies learn of a release. They lie beside the installers. */
export interface Artifact {
  readonly name: string;
  readonly bytes: Uint8Array;
}
export interface Announced {
  readonly version: string;
  readonly updateFeedUrl: string;
  /** Markdown; may be empty. */
  readonly releaseNotes: string;
  readonly releaseDate: string;
  readonly artifacts: readonly Artifact[];
}
/** `latest-mac.yml`. The update client picks the archive for its processor by the name. */
export declare function macFeed(release: Announced): string;
/** `win-latest.json`. An installed copy is sent to the installer, a portable one to the archive. */
export declare function windowsFeed(release: Announced): string;
