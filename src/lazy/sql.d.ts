// The engine's build that carries its binary part inside, so that it loads from one script.
declare module 'sql.js/dist/sql-wasm-inline.js' {
  export { default } from 'sql.js';
}
