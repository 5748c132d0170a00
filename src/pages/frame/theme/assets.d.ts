/** The bundler puts these into the pages' stylesheet. */
declare module '*.css';

interface ImportMeta {
  /** The addresses of the files that match, by their paths; the bundler ships them with the pages. */
  glob(
    pattern: string,
    options: { eager: true; query: '?url'; import: 'default' },
  ): Record<string, string>;
}

/** The address of a module that is bundled on its own, to run on another thread. */
declare module '*?worker&url' {
  const address: string;
  export default address;
}
