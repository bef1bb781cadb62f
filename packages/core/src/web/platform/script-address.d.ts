/** The address at which the build serves a file that it leaves as it is. */
declare module '*?url' {
  const address: string;
  export default address;
}
