import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { createBackgroundCommands } from '../commands/background-commands';
import { type Files, temporaryFolder } from './temporary-folder';
import { commitFolder, createTestHost } from './test-host';
import { testPlace, type Where } from './test-place';
import { createLocalFolderActions } from '../local-folder-actions/local-folder-actions';

export function actionsOf({ where = 'on this computer' as Where, host = createTestHost() } = {}) {
  return createLocalFolderActions({
    places: { ofAction: async ({ path }) => ({ ok: true, value: testPlace(path, where, host) }) },
    host,
    backgroundCommands: createBackgroundCommands(host),
    screenRecordings: { runningOf: () => null, stopRunning: async () => null },
    gitHubBase: 'https://github.com',
  });
}

export const repositoryOf = (files: Files) => ({ path: commitFolder(temporaryFolder(files)) });
export const refusal = (reason: string) => ({ ok: false, reason });

export async function valueOf<Value>(answer: Promise<LocalFolderAnswer<Value>>): Promise<Value> {
  const settled = await answer;
  if (!settled.ok) throw new Error(JSON.stringify(settled));
  return settled.value;
}
