const MOST_NAMED_FILES = 5;

/**
 * Git's usual refusals in English, with the message that the person gets instead. If git uses another language, its
 * message is shown as it is. Most patterns only match from the start of a line, because a hook may print similar text
 * within one. A message with a line break stays on the screen until the person closes it, so longer instructions have
 * their own line.
 */
const REFUSALS: readonly (readonly [
  pattern: RegExp,
  words: string | ((found: RegExpExecArray) => string),
])[] = [
  [
    /^ ! \[rejected\].*\((?:fetch first|non-fast-forward)\)$/m,
    '遠端的這個分支有這裡還沒有的 commit。\n請先在終端機用 git pull 取回，再 Push 一次。',
  ],
  [
    /^ ! \[remote rejected\].*\((.*)\)$/m,
    ({ input, 1: reason }) =>
      `遠端拒絕了這次 Push：\n${linesAfter(/^remote: *(.*\S)/gm, input).join('\n') || reason}`,
  ],
  [/^error: src refspec HEAD does not match any$/m, '這個分支還沒有任何 commit，請先 Commit。'],
  [
    /^(?:fatal: unable to access '[^']*': .*(?:resolve|connect|timed out|unreachable|reset)|ssh: (?:Could not resolve|connect to host)).*$/im,
    '連不到遠端的伺服器，請檢查網路後再試一次。',
  ],
  [
    /^(?:remote: Repository not found|fatal: repository '.*' not found|fatal: '.*' does not appear to be a git repository)/m,
    '找不到遠端的儲存庫，或是這台電腦的 git 登入沒有讀取它的權限。',
  ],
  [
    /^(?:fatal: could not read (?:Username|Password)|fatal: Authentication failed|fatal: unable to access '[^']*': .* error: 40[13]|Host key verification failed|.*Permission denied \(publickey)/m,
    '遠端不接受這台電腦的 git 登入，或是沒有寫入的權限。\n請先在終端機用 git push 登入，再試一次。',
  ],
  [
    /^\*\*\* Please tell me who you are\.$|^fatal: empty ident name/m,
    'git 還不知道你的名字和信箱。請在終端機執行：\ngit config --global user.name "名字"\ngit config --global user.email "信箱"',
  ],
  [
    /^Please commit your changes or stash them before you switch branches\.$/m,
    ({ input }) => `切換分支會蓋掉這些檔案還沒 commit 的變更，請先 Commit：\n${filesIn(input)}`,
  ],
  [
    /^Please move or remove them before you switch branches\.$/m,
    ({ input }) => `另一個分支也有這些檔案，切換會蓋掉這裡的內容。請先把它們移走或改名：\n${filesIn(input)}`,
  ],
  [
    /^fatal: cannot switch branch (?:while|in the middle of) |^error: you need to resolve your current index first$/m,
    '合併、rebase 或類似的步驟還沒完成，請先完成它，再切換分支。',
  ],
  [
    /^fatal: '.*' is already (?:checked out|used by worktree) at '(.*)'$/m,
    ([, path]) => `這個分支已經在另一個資料夾使用中：${path}`,
  ],
  [
    /'refs\/heads\/([^']*)' exists; cannot create/,
    ([, branch]) => `這個名稱不能和已有的分支「${branch}」並存，請換一個名稱。`,
  ],
  [
    /Unable to create '(.*\.lock)': File exists\.$/m,
    ([, file]) =>
      `另一個 git 正在使用這個儲存庫，請等它結束再試一次。\n如果沒有別的 git 在執行，請刪除這個檔案：${file}`,
  ],
  [/^(?:fatal|error): .*: No space left on device$/m, '磁碟滿了。\n請先清出空間，再試一次。'],
  [
    /^fatal: Out of memory/m,
    '讀取這個儲存庫需要太多記憶體，所以沒有讀取。\n它的 git 設定可能指向一個沒有結尾的檔案。',
  ],
  [
    // Matches only a single path, as git prints it, because a server or a hook may print another command after it.
    /^\s*(git config --global --add safe\.directory (?:'[^'\n]*'|[^\s'"`$;&|<>()\\]+))$/m,
    ([, command]) =>
      `這個資料夾屬於另一個使用者，所以 git 不讀它。如果你信任裡面的內容，請在終端機執行：\n${command}`,
  ],
];

/** Git lists the files that a switch would replace, each after a tab. */
const filesIn = (message: string) =>
  linesAfter(/^\t(.+)$/gm, message)
    .slice(0, MOST_NAMED_FILES)
    .join('、');

const linesAfter = (start: RegExp, message: string) =>
  Array.from(message.matchAll(start), ([, rest]) => rest);

/** Returns our own words for one of git's usual refusals, or undefined for any other message. */
export function knownGitWords(message: string): string | undefined {
  for (const [pattern, words] of REFUSALS) {
    const found = pattern.exec(message);
    if (found) return typeof words === 'string' ? words : words(found);
  }
  return undefined;
}

/** Replaces git's own message with one for the person. An unknown message is kept, but without git's advice. */
export function plainGitWords(message: string): string {
  const known = knownGitWords(message);
  if (known !== undefined) return known;
  const lines = message.split('\n').filter((line) => !line.startsWith('hint:'));
  return lines.join('\n').trim();
}
