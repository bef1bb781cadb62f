/**
 * The environment variables that give git the token for one command. It is never part of a command line or an address,
 * and git does not store it. The header is only used for GitHub's address, so no other server gets it.
 *
 * The person's own sign-in gives access to more than the token does, so it is never used, even if GitHub refuses the
 * token or there is none. The first setting drops the headers that the person's settings name. Without a token, the
 * second one sets an empty header, which keeps git from using a password of `~/.netrc`.
 */
export function signInWith(token: string, base: string): Record<string, string> {
  const header = `http.${base}/.extraHeader`;
  return {
    GIT_CONFIG_COUNT: '2',
    GIT_CONFIG_KEY_0: header,
    GIT_CONFIG_VALUE_0: '',
    GIT_CONFIG_KEY_1: header,
    GIT_CONFIG_VALUE_1: `Authorization:${token && ` Basic ${credentialsOf(token)}`}`,
    GIT_ASKPASS: '',
  };
}

/** Git must not ask any program for a password either. That program would also inherit the token. */
export const NO_OTHER_SIGN_IN = ['-c', 'credential.helper=', '-c', 'core.askPass='];

/**
 * Returns the options that keep git from replacing the address. Many people's settings make git use SSH for GitHub,
 * with their own key, which gives access to more than the token does. Of several such settings, git uses the one that
 * names the longest part of the address, and these name all of it.
 */
export const atThisAddress = (address: string) =>
  ['insteadOf', 'pushInsteadOf'].flatMap((setting) => ['-c', `url.${address}.${setting}=${address}`]);

/** Removes the token from the output, including its base64 form in the header. */
export function shownOutput(output: string, token: string): string {
  if (token === '') return output;
  return [credentialsOf(token), base64Of(token), token].reduce(
    (text, secret) => text.replaceAll(secret, '***'),
    output,
  );
}

const credentialsOf = (token: string) => base64Of(`x-access-token:${token}`);

const base64Of = (text: string) => Buffer.from(text).toString('base64');
