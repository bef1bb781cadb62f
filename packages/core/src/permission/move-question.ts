import {
  AGENT_KIND,
  granteeKey,
  isSameGrantee,
  kindsOfChoice,
  namesGrantee,
  WORKFLOW_KIND,
} from './grantee-kinds';
import type { Grant, Grantee, GranteeKind, NamedGrantee } from './permission-answer';
import type { PermissionDraft } from './permission-draft';
import { EDIT_PERMISSION } from './permission-sets';
import { toVisibleText } from '../text/visible-text';

export const MOVE_LOSER_KINDS = [AGENT_KIND, WORKFLOW_KIND] as const;
export type MoveLoserKind = (typeof MOVE_LOSER_KINDS)[number];

/** The data of the question before an item is moved to another place. */
export interface MoveQuestion {
  /** The name of the new place. */
  destination: string;
  /** The names of the AI Agents and workflows that lose access, and of their groups. */
  losers: Record<MoveLoserKind, string[]>;
}

export type MovingDraft = Pick<
  PermissionDraft,
  'moves' | 'place' | 'handsOver' | 'kinds' | 'grants' | 'savedGrants'
>;

/**
 * Null if the item is not moved. `savedRows` are people and groups that lose access even if they are still in the list.
 */
export function moveQuestion(
  draft: MovingDraft,
  savedRows: readonly NamedGrantee[] = [],
): MoveQuestion | null {
  const { moves, place, handsOver, kinds, grants, savedGrants } = draft;
  if (!moves || !place) return null;

  // The private agents and workflows of the former owner lose access, even if their group is in the list again.
  const leavesWithOwner = ({ kind }: Grantee) =>
    handsOver && kinds.some(({ value, follows_owner }) => value === kind && follows_owner);
  const losing = [
    ...savedGrants.filter((row) => !namesGrantee(grants, row) || leavesWithOwner(row)),
    ...savedRows,
  ];
  const namesUnder = (heading: MoveLoserKind) => {
    const gathered = kindsOfChoice(heading, kinds);
    return namesOnce(losing.filter(({ kind }) => gathered.includes(kind)));
  };

  return {
    destination: place.label,
    losers: { agent: namesUnder(AGENT_KIND), workflow: namesUnder(WORKFLOW_KIND) },
  };
}

/**
 * The question of a settings form in which a move replaces the Grant List by the default list of the new place. All AI
 * Agents and workflows that are listed by name then lose access.
 */
export function executorMoveQuestion(payload: object, draft: MovingDraft): MoveQuestion | null {
  if (!('place' in payload) || payload.place === undefined) return null;
  return moveQuestion(draft, draft.savedGrants.filter(isSingleExecutor));
}

/**
 * The names of the groups of agents and workflows in the new place, if all of them have the permission 編輯 in `list`.
 * Otherwise empty.
 */
export function placeGroupsHeldToEdit(
  { place, kinds }: Pick<MovingDraft, 'place' | 'kinds'>,
  list: readonly Grant[],
): string[] {
  const groups = (place?.grants ?? []).filter((row) => isExecutor(row, kinds) && !isSingleExecutor(row));
  const mayEdit = (group: Grantee) =>
    list.some((row) => isSameGrantee(row, group) && row.words.includes(EDIT_PERMISSION));
  return groups.every(mayEdit) ? groups.map(({ name }) => name) : [];
}

/**
 * For items that keep their Grant List when they are moved: the people and roles that are removed from it, because they
 * cannot be listed in the new place. Agents and workflows are left out, because the question names them separately.
 */
export function droppedByMove(
  { moves, place, kinds, savedGrants }: Pick<MovingDraft, 'moves' | 'place' | 'kinds' | 'savedGrants'>,
  otherRows: readonly NamedGrantee[] = [],
): string[] {
  const kept = place?.grants;
  if (!moves || !kept) return [];
  const dropped = [...savedGrants.filter((row) => !namesGrantee(kept, row)), ...otherRows];
  return namesOnce(dropped.filter((row) => !isExecutor(row, kinds)));
}

const isSingleExecutor = ({ kind }: Grantee) => MOVE_LOSER_KINDS.some((each) => each === kind);

const isExecutor = ({ kind }: Grantee, kinds: readonly GranteeKind[]) =>
  MOVE_LOSER_KINDS.some((heading) => kindsOfChoice(heading, kinds).includes(kind));

const namesOnce = (rows: readonly NamedGrantee[]) => [
  ...new Map(rows.map((row) => [granteeKey(row), toVisibleText(row.name)])).values(),
];
