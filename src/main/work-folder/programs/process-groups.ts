import { spawnSync } from 'node:child_process';

/*
 * A shell command leads a process group and a session. Programs that it starts can create their own groups, as
 * `timeout` does, and can run longer than the command. They are found by their parent, their group and their session.
 * A process that has left all three, such as a daemon, runs on.
 */

const PS = '/bin/ps';
const PS_ARGS = ['-A', ...['pid', 'ppid', 'pgid', 'sess', 'stat'].flatMap((column) => ['-o', `${column}=`])];
const PS_SECONDS = 2;
/**
 * A process that keeps starting another one in a new group and ends is nearly always gone before it can be stopped. This
 * program does nothing else meanwhile, so it soon gives up.
 */
const MOST_SEARCHES = 10;

interface SystemProcess {
  readonly pid: number;
  readonly parent: number;
  readonly group: number;
  /** On macOS, `ps` does not print the session. */
  readonly session: number;
  /** It has ended, but its parent has not noticed it yet. */
  readonly isZombie: boolean;
}

/**
 * Kills the group that this process leads or led, and the groups of its descendants. It is synchronous, so it also
 * works while this program ends.
 */
export function killGroupsOf(leader: number, { hasExited }: { hasExited: boolean }): void {
  const groups: number[] = [];
  let found = hasExited ? groupsOf(leader, processesNow(), { hasExited }) : [leader];
  for (let searches = 0; found.length > 0 && searches < MOST_SEARCHES; searches++) {
    // A stopped process cannot start another one while its children are searched for.
    for (const group of found) signalGroup(group, 'SIGSTOP');
    groups.push(...found);
    found = groupsOf(leader, processesNow(), { hasExited }).filter((group) => !groups.includes(group));
  }
  for (const group of groups) signalGroup(group, 'SIGKILL');
}

export function signalGroup(group: number, signal: NodeJS.Signals): void {
  try {
    process.kill(-group, signal);
  } catch {
    // The whole group has already ended.
  }
}

function groupsOf(
  leader: number,
  processes: readonly SystemProcess[],
  { hasExited }: { hasExited: boolean },
): number[] {
  // Without `ps`, only the leader's own group is known.
  if (processes.length === 0) return [leader];
  // The system only reuses the id of an exited leader when its group and its session are empty.
  if (hasExited && processes.some(({ pid }) => pid === leader)) return [];

  const members = new Set<number>();
  const groups = new Set<number>();
  let before: number;
  do {
    before = members.size;
    for (const { pid, parent, group, session } of processes) {
      if (pid !== leader && group !== leader && session !== leader && !members.has(parent)) continue;
      members.add(pid);
      groups.add(group);
    }
  } while (members.size > before);
  // The id of a group that has ended may belong to a stranger's program before the signal is sent.
  const living = new Set(processes.filter(({ isZombie }) => !isZombie).map(({ group }) => group));
  return [...groups].filter((group) => living.has(group));
}

const processesNow = () =>
  processesIn(spawnSync(PS, PS_ARGS, { encoding: 'utf8', timeout: PS_SECONDS * 1000 }).stdout ?? '');

const processesIn = (listed: string): SystemProcess[] =>
  listed
    .split('\n')
    .filter((line) => line.trim() !== '')
    .map((line) => {
      const [pid = 0, parent = 0, group = 0, session = 0] = line.trim().split(/\s+/).map(Number);
      return { pid, parent, group, session, isZombie: / Z\S*$/.test(line.trim()) };
    });
