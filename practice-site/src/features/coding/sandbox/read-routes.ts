/*
 * Answers questions about a sandbox without changing its files. The first routes compare or list
 * the working files and need the sandbox awake; paths given by the client go through checkedPath
 * before any lookup. Large answers are either shortened with a flag or refused, depending on the
 * route. The remaining routes deal with what is running.
 */
import { sandboxEndpoints as endpoints } from '@velmora/core/coding/sandbox-endpoints';
import { serve } from '../../../kit/serve';
import { ownConversation } from '../../ai-agent/conversations/records';
import { runningSubtasksOf } from '../working';
import { committedFiles, currentBranch, notDone, ownSandbox, serveInSandbox } from './in-sandbox';
import { changesBetween, diffBetween, isBinary, levelOf, pathInside, textAt } from './sandbox-files';
import { stopSandboxCommand } from './sandbox-life';

const MOST_DIFF_CHARACTERS = 200_000;
const MOST_FILE_BYTES = 1024 * 1024;
const MOST_ENTRIES = 1000;

/** What a sandbox holds, and what runs in it. */
export const sandboxReadRoutes = [
  serveInSandbox(endpoints.changes, (folder) =>
    changesBetween(committedFiles(currentBranch(folder)), folder.files),
  ),

  serveInSandbox(endpoints.diff, (folder, { query }) => {
    const path = checkedPath(query.path);
    const [before, after] = [textAt(committedFiles(currentBranch(folder)), path), textAt(folder.files, path)];
    if (before === undefined && after === undefined) throw notDone('not_found');
    // A missing side becomes the word undefined in this string, which holds no NUL, so the side
    // that exists decides.
    if (isBinary(`${before}${after}`)) return { text: '', binary: true, cut: false };
    const text = diffBetween(path, before, after);
    return {
      text: text.slice(0, MOST_DIFF_CHARACTERS),
      binary: false,
      cut: text.length > MOST_DIFF_CHARACTERS,
    };
  }),

  serveInSandbox(endpoints.files, ({ files }, { query }) => {
    const path = checkedPath(query.path);
    const entries = levelOf(files, path);
    // No entries can mean that the path is a file or that nothing is there; the lookup as text
    // tells the two apart.
    if (!entries) throw notDone(textAt(files, path) === undefined ? 'not_found' : 'not_a_folder');
    return { entries: entries.slice(0, MOST_ENTRIES), more: entries.length > MOST_ENTRIES };
  }),

  serveInSandbox(endpoints.file, ({ files }, { query }) => {
    const path = checkedPath(query.path);
    const text = textAt(files, path);
    if (text === undefined) throw notDone(levelOf(files, path) ? 'not_a_file' : 'not_found');
    // The limit counts bytes, not characters: 滿 is one character but 3 bytes in UTF-8.
    const size = Buffer.byteLength(text);
    if (size > MOST_FILE_BYTES) throw notDone('too_large', { size, most: MOST_FILE_BYTES });
    return isBinary(text)
      ? { binary: true as const, size }
      : { binary: false as const, text, encoding: 'utf-8' as const, size };
  }),

  // Nothing runs in a sleeping sandbox, so the next three routes do not wake it.
  serve(endpoints.backgroundCommands, (request, site) => ({
    data: site.tables.sandboxCommands.where({ conversationId: ownSandbox(site, request).id }),
  })),

  serve(endpoints.stopBackgroundCommand, (request, site) => {
    // Matching the conversation as well keeps a person from stopping a command of another
    // conversation by its id.
    const own = { id: request.params.commandId, conversationId: ownSandbox(site, request).id };
    if (!site.tables.sandboxCommands.find(own)) return notDone('no_such_command');
    stopSandboxCommand(site, own.id);
    return { data: null };
  }),

  serve(endpoints.working, ({ person, params }, { tables }) => {
    // Needs only the conversation, so it also answers before a sandbox exists.
    const { id } = ownConversation(tables, person.id, params.conversationId);
    return { data: { working: runningSubtasksOf(tables, id).length > 0 } };
  }),
];

function checkedPath(given: string): string {
  const path = pathInside(given);
  if (path === null) throw notDone('outside_folder');
  return path;
}
