/** The address of a file that the build copies without changing it. */
declare module '*?url' {
  const address: string;
  export default address;
}
