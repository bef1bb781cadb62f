import * as v from 'valibot';
import { idAsText, rowsOf } from '../../../http/endpoint';
import { PRIVATE_PLACE_LABEL } from '../../../sharing/place-groups';
import { flag } from '../lists/list-rows';
import { noneWords } from '../../../async/read';

export const SKILL_PANE_TITLE = '技能';
export const SKILL_PANE_NOTE =
  '勾選這個 Agent 認得的 `/` 技能。列出的是開放給這個 Agent 的技能，後面標著它的專案或「私人」。技能不再開放給它時，勾著的技能不會生效。';
export const SKILL_CHOICES_LOAD_FAILED = '技能清單載入失敗，請重新整理再試一次。';
export const NO_SKILL_GRANTED = noneWords('還沒有技能開放給這個 Agent。');

const offeredShape = v.object({
  id: idAsText,
  key: v.string(),
  label: v.string(),
  project: v.nullish(v.object({ name: v.string() }), null),
});

const pickedShape = v.object({
  ...offeredShape.entries,
  /** Whether the skill can be used by the agent. */
  counts: v.boolean(),
  trashed: flag,
  /** Another picked skill of the agent has the same key. */
  repeated: flag,
});

export const skillChoicesShape = v.object({ picked: rowsOf(pickedShape), offered: rowsOf(offeredShape) });

export type OfferedAgentSkill = v.InferOutput<typeof offeredShape>;
export type PickedAgentSkill = v.InferOutput<typeof pickedShape>;
export type AgentSkillChoices = v.InferOutput<typeof skillChoicesShape>;

export interface SkillPickerRow extends OfferedAgentSkill {
  trashed: boolean;
  /** Why the agent cannot use this picked skill. Null if it can. */
  reason: string | null;
  ticked: boolean;
  /** Another picked skill has the same key, and "/" can name only one of them. */
  keyTaken: boolean;
  locked: boolean;
}

/** A picked skill that is no longer offered keeps its row, so that it can be seen and removed. */
export function skillPickerRows(
  { picked, offered }: AgentSkillChoices,
  tickedIds: readonly string[],
  readonly: boolean,
): SkillPickerRow[] {
  const picks = new Map(picked.map((pick) => [pick.id, pick]));
  const offeredIds = new Set(offered.map(({ id }) => id));
  const rows = [...offered, ...picked.filter(({ id }) => !offeredIds.has(id))].map(
    ({ id, key, label, project }) => {
      const pick = picks.get(id);
      const trashed = pick?.trashed ?? false;
      return {
        id,
        key,
        label,
        project,
        trashed,
        reason: skillPickReason(pick),
        ticked: tickedIds.includes(id),
      };
    },
  );
  const tickedKeys = new Set(rows.filter((row) => row.ticked && !row.trashed).map(({ key }) => key));
  return rows.map((row) => {
    const keyTaken = !row.ticked && !row.trashed && tickedKeys.has(row.key);
    return { ...row, keyTaken, locked: readonly || keyTaken };
  });
}

export function skillPickReason(pick: PickedAgentSkill | null | undefined): string | null {
  if (!pick || pick.counts) return null;
  if (pick.trashed) return '這個技能已經刪除，目前不會生效。';
  if (pick.repeated)
    return `這個 AI Agent 已經勾了另一個代號是「/${pick.key}」的技能，這個技能目前不會生效。`;
  return '這個技能沒有開放給這個 AI Agent，目前不會生效。';
}

export function withSkillToggled(tickedIds: readonly string[], row: SkillPickerRow): readonly string[] {
  if (row.locked) return tickedIds;
  return tickedIds.includes(row.id) ? tickedIds.filter((id) => id !== row.id) : [...tickedIds, row.id];
}

/** The name of the skill's project. Every row shows it, because two projects may have skills with the same key. */
export const skillProjectTag = ({ project }: OfferedAgentSkill) => project?.name ?? PRIVATE_PLACE_LABEL;

export const skillKeyTakenNote = (key: string) =>
  `已經勾了另一個「/${key}」。同一個 AI Agent 不能有兩個代號相同的技能。`;
