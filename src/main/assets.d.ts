/** A picture built into the script, as a data address. */
declare module '*.png?inline' {
  const dataAddress: string;
  export default dataAddress;
}

declare module '*?raw' {
  const text: string;
  export default text;
}
