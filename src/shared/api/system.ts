/** A failure that a person never reports; posted without a token, the answer is ignored. */
export interface ClientErrorReport {
  /** What happened: a lower-case word with underscores. */
  kind: string;
  message: string;
  stack?: string;
  context?: Record<string, unknown>;
  userId?: string;
  platform: string;
  appVersion: string;
}

/** A notice of the server to all installations; only "FORCE_UPDATE" is acted on. */
export interface Announcement {
  type: string;
  title: string;
  contentMd: string;
  minVersion: string | null;
  ctaText: string | null;
}

export interface ProductEvent {
  name: string;
  /** Milliseconds since 1970. */
  at: number;
  props: Record<string, string | number | boolean>;
}

export interface ProductEventBatch {
  platform: 'darwin' | 'win32';
  appVersion: string;
  events: ProductEvent[];
}
