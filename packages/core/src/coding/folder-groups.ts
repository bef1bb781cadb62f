/*
 * Builds the grouped list of Environments with their coding conversations. Environments are sorted
 * by name first and then dealt into groups by key, so each group is already in order when the
 * groups themselves are sorted. A place without an Environment gets no group.
 */
import { environmentPlaceOf } from '../ai-agent/environments/environment-choices';
import {
  type Computer,
  isLocalEnvironmentOfThisComputer,
  type Environment,
} from '../ai-agent/environments/environment';
import type { Conversation } from '../conversation/conversation';
import { byActivity } from '../conversation/list/conversation-order';
import { compareNames } from '../text/compare-names';

export const THIS_COMPUTER_KEY = 'this-computer';
export const CLOUD_KEY = 'cloud';

export interface PlaceGroup {
  /**
   * Identifies the place. Titles are not unique, since two computers can have the same name.
   */
  key: string;
  title: string;
  environments: { environment: Environment; conversations: Conversation[] }[];
}

/** The Environments grouped by place: this computer, the cloud, then the other computers by name. */
export function codingEnvironmentGroups(
  environments: readonly Environment[],
  computers: readonly Computer[],
  conversations: readonly Conversation[],
  { thisComputerId }: { thisComputerId: string | null },
): PlaceGroup[] {
  const groups = new Map<string, PlaceGroup>();
  // `toSorted` copies, since the caller's list is read-only. The order set here is also the order
  // within each group.
  for (const environment of environments.toSorted((one, other) => compareNames(one.name, other.name))) {
    const { id, kind, computer_id } = environment;
    const key = groupKeyOf(environment, thisComputerId);
    const group = groups.get(key) ?? {
      key,
      // Environments in WSL are listed under their computer, so the title leaves out the distribution.
      title: environmentPlaceOf({ kind, computer_id }, computers, thisComputerId),
      environments: [],
    };
    group.environments.push({ environment, conversations: codingConversationsIn(id, conversations) });
    groups.set(key, group);
  }
  // Rank decides first, and names matter only among equal ranks. Groups with the same title keep
  // the order in which they were made, because the sort is stable.
  return [...groups.values()].sort(
    (one, other) => rankOf(one) - rankOf(other) || compareNames(one.title, other.title),
  );
}

/** The most recently active conversations come first. Null is for those without an Environment. */
export function codingConversationsIn(
  environmentId: string | null,
  conversations: readonly Conversation[],
): Conversation[] {
  // A missing `work_folder_id` counts as null, so such a conversation is listed with those that
  // have no Environment. `filter` makes a new array, so sorting it leaves the input alone.
  return conversations
    .filter(({ is_coding, work_folder_id }) => is_coding && (work_folder_id ?? null) === environmentId)
    .sort(byActivity);
}

export function codingConversationsWithoutEnvironment(
  conversations: readonly Conversation[],
): Conversation[] {
  return codingConversationsIn(null, conversations);
}

function groupKeyOf(environment: Environment, thisComputerId: string | null): string {
  if (environment.kind === 'cloud') return CLOUD_KEY;
  if (isLocalEnvironmentOfThisComputer(environment, thisComputerId)) return THIS_COMPUTER_KEY;
  // The prefix keeps a computer's id from colliding with the two fixed keys.
  return `computer:${environment.computer_id ?? ''}`;
}

/**
 * Lower ranks come first: this computer 0, the cloud 1, any other computer 2.
 */
function rankOf({ key }: PlaceGroup): number {
  if (key === THIS_COMPUTER_KEY) return 0;
  return key === CLOUD_KEY ? 1 : 2;
}
