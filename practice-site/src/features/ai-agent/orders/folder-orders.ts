/*
 * Turns short commands in a person's message into file and shell steps in the conversation's
 * environment, and puts the answers into words. Each order takes its arguments from a pattern and
 * becomes a task of one step. The step goes through `inFolder`, and its answer is checked against
 * a shape before it is used. Listing, reading and searching set limits and tell the person when
 * there is more, while editing and running a command name the allowance they need and a reason.
 */
import { formatFileSize } from '@velmora/core/media-file/file-words';
import { cutText } from '@velmora/core/text/cut-text';
import * as v from 'valibot';
import type { Work } from '../work/work';
import { inFolder } from './in-folder';
import { code, codeBlock, table } from './markdown';
import { matching, oneStepTask, type Order } from './order';
import { resultOf } from './result-of';

const COMMAND_SECONDS = 120;

const listingShape = v.object({
  entries: v.array(v.object({ path: v.string(), kind: v.string(), size: v.nullish(v.number()) })),
  more: v.boolean(),
});
/**
 * `lines` is optional because `read` takes its absence to mean that the file is not text. An empty
 * array means a text file with nothing in it.
 */
const fileTextShape = v.object({ lines: v.optional(v.array(v.string())), cut: v.optional(v.boolean()) });
const matchesShape = v.object({
  matches: v.array(v.object({ path: v.string(), line: v.number(), text: v.string() })),
  more: v.boolean(),
});
const editShape = v.object({ replaced: v.number() });
/**
 * `exit_code` may be null or absent. `runCommand` takes only 0 as success and shows 未知 where there
 * is no code.
 */
const commandEndShape = v.object({
  exit_code: v.nullish(v.number()),
  output: v.string(),
  timed_out: v.boolean(),
});

/**
 * A blank or a colon must separate a verb such as 執行 from what follows, so that a plain sentence is not taken for a
 * command.
 */
export const folderOrders: Order[] = [
  {
    example: '列出檔案',
    does: '列出環境裡的檔案；後面可以接資料夾',
    skill: { key: 'files', label: '列出檔案' },
    read: matching(/^列出檔案(?:[\s:：]+(.+)|。)?$/, (path) =>
      oneStepTask('列出檔案', (work) => list(work, path || '.')),
    ),
  },
  {
    example: '讀取 README.md',
    does: '讀出一個檔案',
    read: matching(/^讀取[\s:：]+(.+)$/, (path) =>
      oneStepTask(taskTitle('讀取', path), (work) => read(work, path)),
    ),
  },
  {
    example: '搜尋 TODO',
    does: '在所有檔案裡找一段文字',
    read: matching(/^搜尋[\s:：]+(.+)$/, (query) =>
      oneStepTask(taskTitle('搜尋', query), (work) => search(work, query)),
    ),
  },
  {
    example: '把 README.md 裡的「TODO」改成「完成」',
    does: '修改一個檔案',
    read: matching(/^把\s*(.+?)\s*裡的「(.+)」改成「(.*)」。?$/s, (path, from, to) =>
      oneStepTask(taskTitle('修改', path), (work) => edit(work, path, from, to)),
    ),
  },
  {
    example: '執行 ls',
    does: '在環境裡執行你寫的指令',
    read: matching(/^執行[\s:：]+(?:`([^`]+)`|(.+))$/s, (quoted, bare) =>
      oneStepTask(taskTitle('執行', quoted || bare), (work) => runCommand(work, quoted || bare)),
    ),
  },
];

/**
 * Blanks and line breaks are collapsed before the cut, so a command of several lines still gives a
 * title of one line. The limit of 30 applies to `what`, without the verb.
 */
export const taskTitle = (verb: string, what: string) =>
  `${verb} ${cutText(what.replace(/\s+/g, ' '), 30, '…')}`;

async function list(work: Work, path: string): Promise<void> {
  await work.say('我來看看環境裡有什麼。');
  const step = { kind: 'list_files', arguments: { path, most_entries: 100 } } as const;
  const { entries, more } = resultOf(
    await inFolder(work, step, { label: '列出檔案', subject: path }),
    listingShape,
  );
  if (entries.length === 0) return work.say('這個資料夾是空的。');
  // An entry of any kind other than `file` is shown as a folder, and a file without a size is
  // shown with size 0.
  const rows = entries.map(({ path: name, kind, size }) => [
    code(name),
    kind === 'file' ? formatFileSize(size ?? 0) : '資料夾',
  ]);
  await work.say(table(['名稱', '大小'], rows));
  if (more) await work.say(`只列出前 ${entries.length} 項。`);
}

async function read(work: Work, path: string): Promise<void> {
  await work.say(`我來讀 ${code(path)}。`);
  // There are two limits because a few very long lines can hold as much text as many short ones.
  const step = { kind: 'read_file', arguments: { path, most_lines: 200, most_characters: 20_000 } } as const;
  const { lines, cut } = resultOf(
    await inFolder(work, step, { label: '讀取檔案', subject: path }),
    fileTextShape,
  );
  if (!lines) return work.say('這不是文字檔，讀不出內容。');
  await work.say(lines.length > 0 ? codeBlock(lines.join('\n')) : '這個檔案是空的。');
  // Tells the number of lines received, not 200, because the limit on characters may end the
  // reading sooner.
  if (cut) await work.say(`只讀了前 ${lines.length} 行。`);
}

async function search(work: Work, query: string): Promise<void> {
  await work.say(`我來找 ${code(query)}。`);
  const step = { kind: 'search_files', arguments: { query, most_matches: 50 } } as const;
  const { matches, more } = resultOf(
    await inFolder(work, step, { label: '搜尋檔案', subject: query }),
    matchesShape,
  );
  if (matches.length === 0) return work.say('沒有找到。');
  await work.say(`找到 ${matches.length} 處${more ? '，後面還有' : ''}：`);
  await work.say(codeBlock(matches.map(({ path, line, text }) => `${path}:${line}  ${text}`).join('\n')));
}

async function edit(work: Work, path: string, from: string, to: string): Promise<void> {
  await work.say(`我來修改 ${code(path)}。`);
  // With `replace_all` the old text may occur more than once, and the reply tells how many places
  // were changed. The order's pattern accepts an empty new text, so 改成「」 removes the old text.
  const answer = await inFolder(
    work,
    { kind: 'edit_file', arguments: { path, old_text: from, new_text: to, replace_all: true } },
    { label: '修改檔案', subject: path, needs: { allowance: 'writes', reason: `修改 ${path}` } },
  );
  await work.say(`改好了，一共 ${resultOf(answer, editShape).replaced} 處。`);
}

/**
 * The order's pattern takes off a surrounding pair of backticks, so 執行 `ls` and 執行 ls both arrive
 * here as `ls`.
 */
async function runCommand(work: Work, command: string): Promise<void> {
  await work.say('我來執行這個指令。');
  // The command itself may take 120 seconds and the step around it 135. The 15 extra seconds leave
  // time for the answer of a command that ran into its limit to come back with `timed_out`.
  const answer = await inFolder(
    work,
    { kind: 'run_command', arguments: { command, seconds: COMMAND_SECONDS } },
    {
      label: '執行指令',
      subject: command,
      needs: { allowance: 'commands', reason: `執行：${command}` },
      seconds: COMMAND_SECONDS + 15,
    },
  );
  const { exit_code: exitCode, output, timed_out: timedOut } = resultOf(answer, commandEndShape);
  // A timeout is reported in place of the exit code. The output follows in either case, so what
  // the command wrote before it was stopped is still shown.
  if (timedOut) await work.say(`指令超過 ${COMMAND_SECONDS} 秒，已經中止。`);
  else await work.say(exitCode === 0 ? '指令執行完了。' : `指令沒有成功，結束代碼是 ${exitCode ?? '未知'}。`);
  await work.say(output.trim() ? codeBlock(output) : '它沒有任何輸出。');
}
