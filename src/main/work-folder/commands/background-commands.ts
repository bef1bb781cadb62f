import type { BackgroundCommand } from '@velmora/core/platform/local-folder-actions';
import { folderInside } from '../places/folder-inside';
import type { FolderPlace, PathRefusal } from '../places/folder-place';
import type { ProgramHost } from '../programs/program-host';
import { type BackgroundInput, type EndedBy, type HeldCommand, holdCommand, stopHeld } from './held-command';

/**
 * The commands that continue after their request was answered. Only the conversation that started a command can read
 * it, or stop it by its id.
 */
export interface BackgroundCommands {
  /** Returns after the command has run for a moment. The signal has no effect once the command has started. */
  start(place: FolderPlace, input: BackgroundInput, signal?: AbortSignal): Promise<Started>;
  /** The running commands and the last ended ones, the oldest first. */
  list(owner: string): (BackgroundCommand & { running: boolean })[];
  read(id: string, owner: string, mostOutputCharacters: number): OfOwnCommand<Read>;
  stop(
    id: string,
    owner: string,
    endedBy: EndedBy,
  ): OfOwnCommand<{ stopped: boolean; exit_code: number | null }>;
  /** Returns how many were stopped. */
  stopAllOf(owner: string, endedBy: EndedBy): number;
  stopAllIn(placeKey: string, endedBy: EndedBy): number;
  stopAll(endedBy: EndedBy): void;
}

type Status = { running: boolean; exit_code: number | null };
type Read = Status & { output: string; cut: boolean; ended_by: EndedBy };
type OfOwnCommand<Value> = { ok: true; value: Value } | typeof NOT_FOUND;
type Started =
  | { ok: true; value: Status & { command_id: string; output: string } }
  | typeof TOO_MANY
  | PathRefusal;

const NOT_FOUND = { ok: false, reason: 'background_not_found' } as const;
const TOO_MANY = { ok: false, reason: 'too_many_background' } as const;

/** A start waits at most this long, so that a command that fails at once is reported in the same answer. */
export const START_GLANCE_MS = 1_500;
const KEPT_ENDED_PER_FOLDER = 20;

export function createBackgroundCommands(host: ProgramHost, glanceMs = START_GLANCE_MS): BackgroundCommands {
  /** In the order in which they were started. */
  const commands = new Map<string, HeldCommand>();
  /** The ids of ended commands by place key, in the order in which they ended. */
  const endedIds = new Map<string, string[]>();

  const where = (passes: (held: HeldCommand) => boolean) => [...commands.values()].filter(passes);
  const stopWhere = (passes: (held: HeldCommand) => boolean, endedBy: EndedBy) =>
    where(passes).filter((held) => stopHeld(held, endedBy)).length;

  function withOwn<Value>(
    id: string,
    owner: string,
    work: (held: HeldCommand) => Value,
  ): OfOwnCommand<Value> {
    const held = commands.get(id);
    return held?.owner === owner ? { ok: true, value: work(held) } : NOT_FOUND;
  }

  function keepAsEnded({ id, placeKey }: HeldCommand): void {
    const ids = [...(endedIds.get(placeKey) ?? []), id];
    for (const dropped of ids.splice(0, ids.length - KEPT_ENDED_PER_FOLDER)) commands.delete(dropped);
    endedIds.set(placeKey, ids);
  }

  function waitForEarlyEnd({ program }: HeldCommand): Promise<void> {
    return new Promise((resolve) => {
      const clearTimer = host.timers.after(glanceMs, resolve);
      void program.ended.then(clearTimer).then(resolve);
    });
  }

  return {
    async start(place, input, signal) {
      const isFull = () =>
        where((held) => held.placeKey === place.key && runs(held)).length >= input.most_at_once;
      if (isFull()) return TOO_MANY;
      const folder = await folderInside(place, input.folder);
      if (!folder.ok) return folder;
      // Other starts and a cancel may have happened meanwhile. Nothing may be awaited between this check and the
      // adding of the command.
      signal?.throwIfAborted();
      if (isFull()) return TOO_MANY;
      const held = holdCommand(host, place, folder.path, input);
      commands.set(held.id, held);
      void held.program.exited.then(() => keepAsEnded(held));

      await waitForEarlyEnd(held);
      const output = held.output.takeStart(input.most_output_characters);
      return { ok: true, value: { command_id: held.id, ...statusOf(held), output } };
    },
    list: (owner) => where((held) => held.owner === owner).map(rowOf),
    read: (id, owner, most) =>
      withOwn(id, owner, (held) => ({
        ...held.output.takeAll(most),
        ...statusOf(held),
        ended_by: held.endedBy,
      })),
    stop: (id, owner, endedBy) =>
      withOwn(id, owner, (held) => ({ stopped: stopHeld(held, endedBy), exit_code: held.exitCode })),
    stopAllOf: (owner, endedBy) => stopWhere((held) => held.owner === owner, endedBy),
    stopAllIn: (placeKey, endedBy) => stopWhere((held) => held.placeKey === placeKey, endedBy),
    stopAll: (endedBy) => void stopWhere(() => true, endedBy),
  };
}

const runs = (held: HeldCommand) => held.state !== 'ended';

const statusOf = (held: HeldCommand): Status => ({ running: runs(held), exit_code: held.exitCode });

const rowOf = (held: HeldCommand) => ({
  id: held.id,
  command: held.command,
  folder: held.folder,
  startedAt: new Date(held.startedAt).toISOString(),
  lastLines: held.output.lastLines(),
  running: runs(held),
});
