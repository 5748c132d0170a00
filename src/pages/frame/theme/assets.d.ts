/** The bundler puts these into the pages' stylesheet. */
declare module '*.css';
