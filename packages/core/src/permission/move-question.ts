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
import { EDIT_WORD } from './word-sets';

export const MOVE_LOSER_KINDS = [AGENT_KIND, WORKFLOW_KIND] as const;
export type MoveLoserKind = (typeof MOVE_LOSER_KINDS)[number];

/** What a save that moves a thing asks first. */
export interface MoveQuestion {
  /** The label of the place picked. */
  destination: string;
  /** The names of the AI Agents and workflows that lose their grant, their groups among them. */
  losers: Record<MoveLoserKind, string[]>;
}

export type MovingDraft = Pick<
  PermissionDraft,
  'moves' | 'place' | 'handsOver' | 'kinds' | 'grants' | 'savedGrants'
>;

/** Null when the save moves nothing. `savedRows` lose their grant whatever the save sends. */
export function moveQuestion(
  draft: MovingDraft,
  savedRows: readonly NamedGrantee[] = [],
): MoveQuestion | null {
  const { moves, place, handsOver, kinds, grants, savedGrants } = draft;
  if (!moves || !place) return null;

  // The former owner's private executors lose the thing, even though the list names their group again.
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
 * The question of a settings form whose move replaces the list with the new place's starting list. Such a move
 * takes the grant of every AI Agent and workflow that is listed by name.
 */
export function executorMoveQuestion(payload: object, draft: MovingDraft): MoveQuestion | null {
  if (!('place' in payload) || payload.place === undefined) return null;
  return moveQuestion(draft, draft.savedGrants.filter(isSingleExecutor));
}

/** The names of the picked place's Executor Groups, if `list` gives every one of them 編輯; otherwise none. */
export function placeGroupsHeldToEdit(
  { place, kinds }: Pick<MovingDraft, 'place' | 'kinds'>,
  list: readonly Grant[],
): string[] {
  const groups = (place?.grants ?? []).filter((row) => isExecutor(row, kinds) && !isSingleExecutor(row));
  const mayEdit = (group: Grantee) =>
    list.some((row) => isSameGrantee(row, group) && row.words.includes(EDIT_WORD));
  return groups.every(mayEdit) ? groups.map(({ name }) => name) : [];
}

/** The people and roles that a move drops from a kept list. Executors are left to the question's sections. */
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
  ...new Map(rows.map((row) => [granteeKey(row), row.name])).values(),
];
