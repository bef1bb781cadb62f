import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { computerFolderPlace } from '../places/computer-folder-place';
import type { FolderPlace } from '../places/folder-place';
import type { ProgramHost } from '../programs/program-host';
import type { FolderKind } from '../runner/folder-kind';
import { runFolderKind } from '../runner/folder-runner';
import { wslFolderPlace } from '../wsl/wsl-folder-place';
import { createTestHost } from './test-host';
import { DISTRIBUTION, testWslProgram } from './test-wsl';

/** For `describe.each`, because both kinds of places must behave the same. */
export const BOTH_PLACES = ['on this computer', 'in WSL'] as const;
export type Where = (typeof BOTH_PLACES)[number];

export function testPlace(
  root: string,
  where: Where = 'on this computer',
  host: ProgramHost = createTestHost(),
): FolderPlace {
  if (where === 'on this computer') return computerFolderPlace({ root, host });
  const exec = { host, program: testWslProgram() };
  return wslFolderPlace({ distribution: DISTRIBUTION, root, exec, fileSystemPath: (path) => path });
}

/** Carries out a request like the runner does after its check. */
export const ask = (
  kind: FolderKind,
  place: FolderPlace,
  args: unknown,
  signal: AbortSignal = new AbortController().signal,
) => runFolderKind(kind, args, place, signal);

/** Returns the result of an answer, and fails unless that is "done". */
export async function resultOf(answer: Promise<RequestAnswer | null>): Promise<Record<string, unknown>> {
  const settled = await answer;
  if (settled?.outcome !== 'done') throw new Error(`The request was not done: ${JSON.stringify(settled)}`);
  return settled.result;
}
