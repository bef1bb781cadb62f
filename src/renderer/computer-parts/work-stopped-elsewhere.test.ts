/*
 * Runs `workStoppedElsewhere` against a test site, with a fake desktop bridge and task rows that
 * the tests hand over themselves through `reads`. The site holds the current truth, and the rows
 * given to `sync` play the local copy, which may lag behind it. Each test first waits for a
 * listener, then changes the site, sends rows and polls for what was stopped.
 */
import { createListeners } from '@velmora/core/async/listeners';
import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import { environmentWorkingEndpoint } from '@velmora/core/coding/sandbox-endpoints';
import type { ConversationWork } from '@velmora/core/platform/platform-interfaces';
import { aiConversationRow } from '@velmora/test-kit/ai-agent/ai-rows';
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Companion } from './companion';
import { type TaskRow, workStoppedElsewhere } from './work-stopped-elsewhere';

const FOLDER = { id: 'shop', user_id: 'lin', kind: 'local', computer_id: 'here', path: '/shop' } as const;

test("stops the work of a conversation that was stopped on another device, but not another one's in the same folder", async () => {
  const { site, http } = await openSite();
  site.tables.work_folders.put(FOLDER);
  const stopped: ConversationWork[] = [];
  const reads = createListeners<[readonly TaskRow[]]>();
  const companion = workStoppedElsewhere({
    thisComputer: { id: async () => 'here' },
    programWindows: createFakeDesktopBridge().desktop.programWindows,
    rows: { watchRows: reads.on },
    // Records each order to stop, so the expected values show whether the folder was handed over
    // with the conversation.
    stopWork: async (work) => void stopped.push(work),
    localFolder: createFakeDesktopBridge().desktop.localFolder,
  });
  onTestFinished(companion({ http } as Parameters<Companion>[0]));
  // Watching starts only after the window is known to be the Last-used one, so rows sent earlier
  // would reach nobody.
  await expect.poll(reads.hasListeners).toBe(true);

  const ids = ['old', 'first', 'resumed', 'second', 'third'];
  for (const id of ids)
    site.tables.ai_conversations.put(aiConversationRow(id, { mode: 'task', work_folder_id: FOLDER.id }));
  /** The rows arrive with these conversations stopped. */
  const sync = (...paused: string[]) =>
    reads.tell(
      ids.map((id) => ({
        id,
        pauseReason: paused.includes(id) ? 'stopped' : null,
        environment: FOLDER as unknown as TaskRow['environment'],
      })),
    );
  const pause = (id: string) => site.tables.ai_conversations.patch(id, { task_paused_reason: 'stopped' });

  // The first rows only set the starting point: `old` is already stopped in them, so it is never
  // reported as newly stopped.
  pause('old');
  sync('old');
  pause('first');
  // The row of `resumed` is out of date: its agent works again.
  sync('old', 'first', 'resumed');
  // `second` and `third` share the folder and are not paused, so the site is asked whether the
  // folder is working. It is not, so `first` is stopped with its folder. `resumed` is left alone
  // because the site says that it is not paused.
  const folder = { path: '/shop' };
  await expect.poll(() => stopped).toEqual([{ conversationId: 'first', folder }]);

  // Now `resumed` has a running subtask in the shared folder, so the stop of `second` must leave
  // the folder out.
  site.tables.ai_task_subtasks.put({ id: 'task', conversation_id: 'resumed', state: 'running' });
  pause('second');
  sync('old', 'first', 'second');
  await expect.poll(() => stopped.slice(1)).toEqual([{ conversationId: 'second' }]);

  // Nothing runs in the folder any more, but the question about it fails. No answer counts as work
  // of another conversation, so the folder is left out again.
  site.tables.ai_task_subtasks.remove('task');
  site.disturb({ path: environmentWorkingEndpoint.path, answer: { status: 404 } });
  pause('third');
  sync('old', 'first', 'second', 'third');
  await expect.poll(() => stopped.slice(2)).toEqual([{ conversationId: 'third' }]);
});

test('ends the Background Commands of a deleted conversation, but not those of one whose row is only missing here', async () => {
  const { site, http } = await openSite();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const bridge = createFakeDesktopBridge('windows', {
    localFolder: {
      // The command's id contains the conversation's, so `deleted` has `deleted-server` and a stop
      // shows whose command it was.
      listBackgroundCommands: async (id) => ({
        ok: true,
        value: [{ id: `${id}-server`, command: 'serve', folder: '', startedAt: '', lastLines: [] }],
      }),
    },
  });
  const reads = createListeners<[readonly TaskRow[]]>();
  const companion = workStoppedElsewhere({
    thisComputer: { id: async () => 'here' },
    programWindows: bridge.desktop.programWindows,
    rows: { watchRows: reads.on },
    stopWork: async () => {},
    localFolder: bridge.desktop.localFolder,
  });
  onTestFinished(companion({ http } as Parameters<Companion>[0]));
  await expect.poll(reads.hasListeners).toBe(true);
  const sync = (...ids: string[]) =>
    reads.tell(ids.map((id) => ({ id, pauseReason: null, environment: undefined })));
  const stops = () => bridge.calls('localFolder', 'stopBackgroundCommand');

  // Only `missing` exists on the site. It leaves the rows first, and its successful read must keep
  // its command running.
  site.tables.ai_conversations.put(aiConversationRow('missing', { mode: 'task' }));
  sync('missing', 'deleted', 'other');
  sync('deleted', 'other');
  await expect.poll(() => site.askedFor(aiConversationEndpoints.read)).toHaveLength(1);

  // Set up only after the read for `missing`, which would otherwise meet this failure too. A 500
  // does not prove a deletion, so it may only lead to a warning.
  const endFailure = site.disturb({ path: aiConversationEndpoints.read.path, answer: { status: 500 } });
  sync('other');
  await expect.poll(() => warn).toHaveBeenCalled();
  expect(stops()).toEqual([]);

  // The failed attempt put `deleted` back among the known ids, so the same rows are enough for
  // another try, and the 404 now ends its command.
  endFailure();
  sync('other');
  await expect.poll(stops).toEqual([['deleted', 'deleted-server']]);
});
