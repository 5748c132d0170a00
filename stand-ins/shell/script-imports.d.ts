/** A module bundled on its own into one script, as text. `stand-ins/vite.config.ts` makes it. */
declare module '*?script' {
  const source: string;
  export default source;
}

declare module '*.html?raw' {
  const markup: string;
  export default markup;
}
