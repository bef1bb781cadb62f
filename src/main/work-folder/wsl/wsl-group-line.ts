export const WSL_GROUP_MARKER = 'VELMORA_WSL_GROUP';

/**
 * Removes the first line from the output of a program in WSL. `wsl-commands.ts` prints the id of the program's process
 * group there.
 */
export interface WslGroupLine {
  take(bytes: Buffer): Buffer;
  /** Settles when the line was read, with null if it has no id. */
  readonly groupId: Promise<string | null>;
}

export function wslGroupLine(): WslGroupLine {
  let held: Buffer | null = Buffer.alloc(0);
  let settleGroupId: (id: string | null) => void;
  const groupId = new Promise<string | null>((resolve) => (settleGroupId = resolve));
  return {
    take(bytes) {
      if (held === null) return bytes;
      const gathered = Buffer.concat([held, bytes]);
      const lineEnd = gathered.indexOf('\n');
      if (lineEnd < 0) {
        held = gathered;
        return Buffer.alloc(0);
      }
      held = null;
      settleGroupId(groupIdIn(gathered.subarray(0, lineEnd).toString()));
      return gathered.subarray(lineEnd + 1);
    },
    groupId,
  };
}

function groupIdIn(line: string): string | null {
  const id = line.startsWith(`${WSL_GROUP_MARKER} `) ? line.slice(WSL_GROUP_MARKER.length).trim() : '';
  // The id is passed to `kill`, for which group 1 means all processes of the person.
  return /^\d+$/.test(id) && Number(id) > 1 ? id : null;
}
