/** A picture built into the script, as a data URL. */
declare module '*.png?inline' {
  const dataUrl: string;
  export default dataUrl;
}

declare module '*?raw' {
  const text: string;
  export default text;
}
