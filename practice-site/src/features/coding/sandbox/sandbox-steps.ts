/*
 * Answers an agent's folder requests from the site's tables when the environment is a cloud one,
 * and hands other requests on through `goOn`. The sandbox is made ready first, then the folder row
 * is read, and then the file steps and the command steps are tried in turn. Either returns null
 * for a kind it doesn't know, which passes the request along until it is refused. File steps read
 * and replace the folder's map of texts, while command steps run nothing and just keep rows for
 * background commands.
 */
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { FOLDER_REQUEST_KINDS as KINDS } from '@velmora/core/work-folder/folder-request-kinds';
import * as v from 'valibot';
import type { Site } from '../../../kit/site';
import type { FolderStep } from '../../computer/computer-ask';
import type { Interceptor } from '../../environments/environments';
import type { SandboxFolderRow } from '../rows';
import { isBelow, isBinary, levelOf, linesOf, pathInside, textAt } from './sandbox-files';
import { readySandbox, RUNS_NOTHING, stopSandboxCommand } from './sandbox-life';

const done = (result: Record<string, unknown>): RequestAnswer => ({ outcome: 'done', result });
const refused = (reason: string): RequestAnswer => ({ outcome: 'refused', reason });

/** Carries out an agent's steps in a Cloud Environment, with the answers that a Computer would give. */
export const carryOutInSandbox =
  (site: Site): Interceptor =>
  async (request, environment, goOn) => {
    const { conversationId, signal } = request;
    if (environment.kind !== 'cloud' || !conversationId) return goOn();
    await readySandbox(site, conversationId, environment);
    if (request.kind === 'run_command') await site.pause(1500);
    // Read after the pauses, since the row may have changed or gone in the meantime, and an edit
    // writes back the whole `files` map.
    const folder = site.tables.sandboxFolders.get(conversationId);
    if (!folder) return { outcome: 'failed', reason: 'environment_gone' };
    // Checked after the waiting and before any step, so a request cancelled by now changes no
    // files and starts no command.
    if (signal?.aborted) return { outcome: 'failed', reason: 'cancelled' };
    return (
      fileStep(site, folder, request) ??
      commandStep(site, conversationId, request) ??
      refused('kind_not_carried')
    );
  };

function fileStep({ tables }: Site, { id, files }: SandboxFolderRow, step: FolderStep): RequestAnswer | null {
  // A step without a path means the folder itself, which `pathInside` turns into "". This check
  // also comes before the kind is looked at.
  const path = pathInside('path' in step.arguments ? String(step.arguments.path ?? '.') : '.');
  if (path === null) return refused('outside_folder');
  const text = textAt(files, path);

  switch (step.kind) {
    case 'list_files': {
      const entries = levelOf(files, path);
      return entries ? done({ entries, more: false }) : refused('not_found');
    }
    case 'read_file':
      if (text === undefined) return refused('not_found');
      return done(isBinary(text) ? { binary: true } : { lines: linesOf(text), cut: false });
    case 'search_files': {
      const { query } = v.parse(KINDS.search_files, step.arguments);
      // The search is literal and respects case. Binary files are left out, and line numbers start
      // at 1, so a match in the first line has `line: 1`.
      const matches = Object.entries(files)
        .filter(([name, content]) => isBelow(name, path) && !isBinary(content))
        .flatMap(([name, content]) =>
          linesOf(content).map((line, at) => ({ path: name, line: at + 1, text: line })),
        )
        .filter((match) => match.text.includes(query));
      return done({ matches, more: false });
    }
    case 'edit_file': {
      const edit = v.parse(KINDS.edit_file, step.arguments);
      if (text === undefined) return refused('not_found');
      // Splitting gives one piece more than there are matches: "a b a" split at "a" gives three
      // pieces, so two matches. One piece means no match, and more than two need `replace_all`.
      const pieces = text.split(edit.old_text);
      if (pieces.length === 1) return refused('not_found_text');
      if (pieces.length > 2 && !edit.replace_all) return refused('not_unique');
      // Joining inserts the new text as it is, whereas `String.replace` would give a "$&" in it a
      // special meaning.
      tables.sandboxFolders.patch(id, { files: { ...files, [path]: pieces.join(edit.new_text) } });
      return done({ replaced: pieces.length - 1 });
    }
    default:
      return null;
  }
}

function commandStep(site: Site, conversationId: string, step: FolderStep): RequestAnswer | null {
  const commands = site.tables.sandboxCommands;
  switch (step.kind) {
    case 'run_command':
      return done({ exit_code: 0, output: `${RUNS_NOTHING}\n`, cut: false, timed_out: false });
    case 'start_background': {
      const { command, folder } = v.parse(KINDS.start_background, step.arguments);
      // The row stands for the running command: reading it reports `running: true` for as long as
      // the row exists, and stopping removes it.
      const { id } = commands.add({
        conversationId,
        command,
        folder,
        startedAt: site.time(),
        lastLines: [RUNS_NOTHING],
      });
      return done({ command_id: id, running: true, exit_code: null, output: `${RUNS_NOTHING}\n` });
    }
    case 'read_background':
      // The conversation is part of the search, so the id of another conversation's command is not
      // found.
      return commands.find({ conversationId, id: step.arguments.command_id })
        ? done({ running: true, exit_code: null, output: '', cut: false })
        : refused('background_not_found');
    case 'stop_background': {
      // Without a `command_id` this is false, which spreads to nothing, and the conversation's
      // background commands are all stopped.
      const only = 'command_id' in step.arguments && { id: step.arguments.command_id };
      const stopped = commands.where({ conversationId, ...only });
      for (const { id } of stopped) stopSandboxCommand(site, id);
      return done({ stopped: stopped.length > 0, count: stopped.length });
    }
    default:
      return null;
  }
}
