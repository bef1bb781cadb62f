/** Set by the build, from its environment variable `VELMORA_SITE`. */
declare const BUILT_SITE_ADDRESS: string | undefined;

/** The address at which `npm start` runs the practice site. */
const PRACTICE_SITE = 'http://127.0.0.1:8787';

/**
 * Returns the origin of the site that the program uses. It is fixed by the build, and only a developer's run may
 * choose another.
 */
export function siteAddressOf(packaged: boolean, env: NodeJS.ProcessEnv = process.env): string {
  const built = typeof BUILT_SITE_ADDRESS === 'string' && BUILT_SITE_ADDRESS ? BUILT_SITE_ADDRESS : undefined;
  if (packaged && !built) throw new Error('This program was built without the address of its site.');
  const named = packaged ? undefined : env.VELMORA_SITE;
  return new URL(named || built || PRACTICE_SITE).origin;
}

/**
 * Returns the origin of the server that is used as GitHub. It gets Clone Tokens, so only a developer's run may choose
 * another one.
 */
export function gitHubBaseOf(packaged: boolean, env: NodeJS.ProcessEnv = process.env): string | undefined {
  return !packaged && env.VELMORA_GITHUB ? new URL(env.VELMORA_GITHUB).origin : undefined;
}
