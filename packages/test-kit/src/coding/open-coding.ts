import type { LocalFolderActions } from '@velmora/core/platform/local-folder-actions';
import type { WorkspaceRows } from '@velmora/sync/local-workspace-store/workspace-schema';
import { vi } from 'vitest';
import { page } from 'vitest/browser';
import { aiSiteRows } from '../ai-agent/ai-rows';
import { openAiChat } from '../ai-agent/open-ai-chat';
import type { OpenAppOptions } from '../apps/open-app';

export const THIS_COMPUTER_ID = 'this-computer';

/** `openAiChat` for the Coding App, in a program that can work in this computer's folders. */
export async function openCoding(options: OpenAppOptions) {
  const thisComputer = { id: async () => THIS_COMPUTER_ID, subscribe: () => () => {} };
  const opened = await openAiChat({
    at: '/coding',
    ...options,
    platform: { thisComputer, ...options.platform },
  });
  const sidebar = page.getByTestId('coding-sidebar');

  return {
    ...opened,
    sidebar,
    changes: page.getByTestId('folder-changes'),
    files: page.getByTestId('folder-files'),
    message: page.getByRole('textbox', { name: 'Commit 訊息' }),
    pick: (title: string) => sidebar.getByRole('button', { name: title }).click(),
  };
}

/** An Environment's id that is valid in an address. */
export const environmentIdOf = (number: number) =>
  `e0000000-0000-4000-8000-${String(number).padStart(12, '0')}`;

/** One of 林's Environments, on this computer unless `columns` say otherwise. */
export function environmentRow(
  number: number,
  name: string,
  columns: Partial<WorkspaceRows['work_folders']> = {},
) {
  const place = { kind: 'local', computer_id: THIS_COMPUTER_ID, path: `/projects/${name}` };
  return { id: environmentIdOf(number), user_id: 'lin', name, ...place, ...columns };
}

/** Coding Conversations by title, newest first, each with the number of its Environment. */
export function codingSiteRows(conversations: Record<string, number | null>) {
  return aiSiteRows(
    ...Object.entries(conversations).map(([title, environment]) => ({
      title,
      says: [`${title}的問題`],
      row: {
        mode: 'task',
        is_coding: 1,
        work_folder_id: environment === null ? null : environmentIdOf(environment),
      },
    })),
  );
}

/**
 * Replaces the main process's actions in a local folder, which is a repository with one changed file. A test can give
 * each action another result.
 */
export function spyLocalFolderActions() {
  type Actions = LocalFolderActions;
  const ok = <Value>(value: Value) => ({ ok: true as const, value });
  return {
    changes: vi.fn<Actions['changes']>(async () => ok([{ path: 'README.md', state: 'changed' }])),
    diffOf: vi.fn<Actions['diffOf']>(async (_, path) =>
      ok({ path, text: '+一行\n', binary: false, cut: false }),
    ),
    branches: vi.fn<Actions['branches']>(async () =>
      ok({ current: 'main', detachedAt: null, branches: ['draft', 'main'] }),
    ),
    switchBranch: vi.fn<Actions['switchBranch']>(async () => ok(null)),
    makeBranch: vi.fn<Actions['makeBranch']>(async () => ok(null)),
    commitAll: vi.fn<Actions['commitAll']>(async () => ok('abc1234')),
    push: vi.fn<Actions['push']>(async () => ok('origin/main')),
    pullRequestAddress: vi.fn<Actions['pullRequestAddress']>(async () => ({
      ok: false,
      reason: 'no_upstream',
    })),
    listLevel: vi.fn<Actions['listLevel']>(async () => ok({ entries: [], more: false })),
    readForViewing: vi.fn<Actions['readForViewing']>(async () => ({ ok: false, reason: 'not_found' })),
    listBackgroundCommands: vi.fn<Actions['listBackgroundCommands']>(async () => ok([])),
    stopBackgroundCommand: vi.fn<Actions['stopBackgroundCommand']>(async () => ok(null)),
    runningRecording: async () => null,
    stopRecording: async () => null,
  } satisfies Actions;
}
