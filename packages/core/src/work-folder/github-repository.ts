export const GITHUB_BASE = 'https://github.com';

/** Whether a text has the form "owner/name" and contains only characters that GitHub allows. */
export function isGitHubRepository(text: string): boolean {
  return /^[a-z\d][\w-]*\/(?!\.\.?$)[\w.-]+$/i.test(text);
}

export const repositoryAddressOf = (repository: string, base: string) => `${base}/${repository}.git`;

/** The "owner/name" in the address of a remote on GitHub, with HTTPS or SSH. Null for any other address. */
export function gitHubRepositoryOf(address: string, base = GITHUB_BASE): string | null {
  // "git@host:owner/name" is the short form of "ssh://git@host/owner/name".
  const spelledOut = address.trim().replace(/^([\w.-]+@[\w.-]+):\/?/, 'ssh://$1/');
  if (!URL.canParse(spelledOut)) return null;
  const remote = new URL(spelledOut);
  const gitHub = new URL(base);
  const isGitHub =
    remote.protocol === 'ssh:'
      ? [gitHub.hostname, `ssh.${gitHub.hostname}`].includes(remote.hostname.toLowerCase())
      : remote.origin === gitHub.origin;
  const repository = remote.pathname.replace(/^\/|(\.git)?\/?$/g, '');
  return isGitHub && isGitHubRepository(repository) ? repository : null;
}
