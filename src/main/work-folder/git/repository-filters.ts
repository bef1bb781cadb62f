/*
 * `git status` and `git diff` run a filter's commands on every changed file. An agent can write any command into the
 * repository's settings, and changes are read without asking the person. So these filters are turned off for reading.
 * The person's own global and system filters stay on, unless the repository names a program or a folder for Git LFS.
 */

export const LIST_SETTINGS = ['config', '--show-scope', '--null', '--list'];

export const OTHER_WRITER =
  '這個儲存庫自己設定了切換分支時要執行的程式（filter），所以沒有自動建立分支。請先自己切換到預設分支，再試一次。';
export const FILTER_NOT_TURNED_OFF = '這個儲存庫設定了無法關閉的 filter 或 hook，為了安全，沒有讀取它。';

const REPOSITORY_SCOPES = ['local', 'worktree'];

/**
 * With these settings, a repository can name any program for Git LFS, and any folder: Git LFS copies each file that git
 * compares into its storage. Values are searched too, because it interprets each line of a value as its own setting.
 */
const LEADS_LFS = /lfs\.(extension\.|customtransfer\.|storage)/i;

/**
 * Reads the output of `LIST_SETTINGS`. Each setting has a scope, a NUL, the name, a line feed, the value and a NUL.
 */
function settingsIn(listed: string) {
  const parts = listed.split('\0');
  const settings: { scope: string; text: string }[] = [];
  for (let at = 0; at + 2 < parts.length; at += 2) settings.push({ scope: parts[at]!, text: parts[at + 1]! });
  return { settings, ofRepository: settings.filter(({ scope }) => REPOSITORY_SCOPES.includes(scope)) };
}

export function driversToTurnOff(listed: string): string[] {
  const { settings, ofRepository } = settingsIn(listed);
  // Git LFS has no option that turns these settings off, and the person's own settings may run it in a filter of any
  // name. So all filters are turned off.
  const isUnsafe = ofRepository.some(({ text }) => LEADS_LFS.test(text));
  const unsafe = isUnsafe ? settings : ofRepository;
  return namesIn(unsafe, /^filter\.([^\n]*)\.[^.\n]*(?:\n|$)/);
}

/**
 * A shell condition that is true if Git LFS writes only inside the git folder. Git LFS copies each file that git
 * compares into its storage, and writes to the repository's settings. In a folder that somebody sent, each of these can
 * be a link to anywhere. What cannot be read may hide a link. The second git folder is checked because Git LFS uses it
 * if a worktree has objects of its own.
 */
const LFS_STAYS_INSIDE =
  'for git in "$(git rev-parse --git-common-dir)" "$(git rev-parse --git-dir)"; do ' +
  'for path in "$git/config" "$git/lfs" "$git"/lfs/* "$git"/lfs/objects/* "$git"/lfs/objects/*/*; do ' +
  'if [ -L "$path" ] || { [ -e "$path" ] && [ ! -r "$path" ]; }; then exit 1; fi; done; done';
/** If a filter's process ends at once, git does too. This one answers, in git's protocol, that it filters nothing. */
const IDLE_PROCESS = String.raw`printf '0016git-filter-server\n000eversion=2\n00000000'; cat > /dev/null`;

const lfsIfItStaysInside = (name: string, command: string) =>
  `if (${LFS_STAYS_INSIDE}); then ${command}; else ${name.endsWith('.process') ? IDLE_PROCESS : 'exit 1'}; fi`;

/**
 * Returns the options that make the person's own filters start in the root folder of the disk. Many filters, such as
 * `python -m nbstripout`, load code from the folder in which they start, and a received folder could bring such code.
 * Git LFS must start in the repository. Any other filter that needs this too fails, and a read then continues without it.
 * When git writes files, the repository's own settings may start Git LFS.
 */
export function startFiltersOutside(listed: string, isRead: boolean): string[] {
  const apart = new Map<string, string>();
  for (const { scope, text } of settingsIn(listed).settings) {
    const [, name, command] = /^(filter\.[^\n]*\.(?:clean|smudge|process))\n([^]+)$/.exec(text) ?? [];
    if (!name || !command || !canBeTurnedOff(name)) continue;
    const isLfs = /git[- ]lfs/.test(command);
    const isOfRepository = REPOSITORY_SCOPES.includes(scope);
    if (command === 'cat' || (isOfRepository && (isRead || !isLfs))) apart.delete(name);
    else apart.set(name, isLfs ? lfsIfItStaysInside(name, command) : `cd / && ${command}`);
  }
  return Array.from(apart, ([name, command]) => [
    ...['-c', `${name}=${command}`],
    ...(isRead ? ['-c', name.replace(/\w+$/, 'required=false')] : []),
  ]).flat();
}

/** Newer versions of git also run hooks that the settings define, wherever `core.hooksPath` leads. */
export const hooksToTurnOff = (listed: string) =>
  namesIn(settingsIn(listed).settings, /^hook\.([^\n]*)\.[^.\n]*(?:\n|$)/);

const namesIn = (settings: readonly { text: string }[], setting: RegExp) => [
  ...new Set(settings.flatMap(({ text }) => setting.exec(text)?.[1] ?? [])),
];

/** What `git lfs install --local` and similar commands set. They run no program that the repository chooses. */
const KNOWN_WRITER = /^(cat|git-lfs (smudge( --skip)? -- %f|filter-process( --skip)?))?$/;

/** Whether the repository names a program of its own that git would run to write files, or leads Git LFS elsewhere. */
export const namesOtherWriter = (listed: string) =>
  settingsIn(listed).ofRepository.some(({ text }) => {
    const writer = /^filter\.[^\n]*\.(?:smudge|process)\n([^]*)$/.exec(text);
    return LEADS_LFS.test(text) || (writer !== null && !KNOWN_WRITER.test(writer[1]!));
  });

/** Whether the output of `LIST_SETTINGS` sets the folder of the repository's files, as those of a submodule do. */
export const namesWorkTree = (listed: string) => /\0core\.worktree\n/.test(listed);

/**
 * Whether the output of `LIST_SETTINGS` names a folder for the branches, as in `files://../other/.git`. Newer versions of
 * git then read and write the branches of whatever repository lies there.
 */
export const namesBranchFolder = (listed: string) => /\0extensions\.refstorage\n[^\0]*:\/\//.test(listed);

/** The name of a `-c` setting ends at the first "=", and cannot contain bytes that are not valid UTF-8. */
export const canBeTurnedOff = (name: string) => !/[=\uFFFD]/.test(name);

export const hookTurnedOff = (hook: string) => ['-c', `hook.${hook}.enabled=false`];

/**
 * Returns the option that turns a filter off for reading files, but not for writing them. Git writes a file with
 * `smudge`, and reads it with `clean`, even an unchanged file whose time has changed. If the settings require the
 * filter, git would fail without `clean`, so `cat` replaces it.
 */
export const filterForWritingAlone = (driver: string) => ['-c', `filter.${driver}.clean=cat`];

export const filterTurnedOff = (driver: string) =>
  ['clean=', 'smudge=', 'process=', 'required=false'].flatMap((setting) => [
    '-c',
    `filter.${driver}.${setting}`,
  ]);
