/**
 * The variables that hand git the token for one command. It never stands on a command line or in an address, git
 * stores none of it, and the header is bound to GitHub's address, so no other server is sent it.
 */
export function gitEnvironmentWithToken(token: string, base: string): Record<string, string> {
  return {
    GIT_CONFIG_COUNT: '1',
    GIT_CONFIG_KEY_0: `http.${base}/.extraHeader`,
    GIT_CONFIG_VALUE_0: `Authorization: Basic ${credentialsOf(token)}`,
    GIT_ASKPASS: '',
  };
}

/**
 * When GitHub refuses the token, no program is asked for a password: it would inherit the token, and the work would
 * go on under the person's own sign-in. The empty `GIT_ASKPASS` above does the same.
 */
export const NO_OTHER_SIGN_IN = ['-c', 'credential.helper=', '-c', 'core.askPass='];

/** Hides the token, also in the form in which the header carries it. */
export function shownOutput(output: string, token: string): string {
  if (token === '') return output;
  return [credentialsOf(token), base64Of(token), token].reduce(
    (text, secret) => text.replaceAll(secret, '***'),
    output,
  );
}

const credentialsOf = (token: string) => base64Of(`x-access-token:${token}`);

const base64Of = (text: string) => Buffer.from(text).toString('base64');
