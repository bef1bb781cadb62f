/*
 * Prepares what the panel of one skill shows: its row, its title, its tabs and the texts of an
 * older version. The shared helpers for list rows are fixed to AgentSkill here.
 */
import { recordText } from '../../../history/history-record';
import { subjectRow, type RowSubject } from '../lists/row-subject';
import type { AgentSkill } from './skill-requests';
import { NEW_SKILL_TITLE, SKILL_FIELD_LABELS } from './skill-words';

export { COMMON_PANE_TABS as SKILL_PANE_TABS } from '../lists/rail-tabs';

export type SkillPanelSubject = RowSubject<AgentSkill>;

export const subjectSkill = subjectRow<AgentSkill>;

/**
 * A saved skill is titled by its key, as in '/weekly-report', the way it is typed in a
 * conversation.
 */
export function skillPanelTitle(subject: SkillPanelSubject): string {
  if (subject.kind === 'saved') return `/${subject.row.key}`;
  return subject.kind === 'new' ? NEW_SKILL_TITLE : '技能';
}

export function skillHistoryFields(record: {
  content?: Record<string, unknown>;
}): { label: string; value: string }[] {
  return (['label', 'description', 'prompt'] as const).map((field) => ({
    label: SKILL_FIELD_LABELS[field],
    value: recordText(record, field),
  }));
}
