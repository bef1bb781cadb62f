import { recordText } from '../../../history/history-record';
import type { DraftStatus } from '../../../permission/permission-draft';
import { SKILL_PANES } from '../../settings-panes';
import { panesDrawn } from '../lists/rail-tabs';
import { permissionReadFailure, rowSubject, subjectRow, type RowSubject } from '../lists/row-subject';
import type { AgentSkill } from './skill-requests';
import { NEW_SKILL_TITLE, SKILL_FIELD_LABELS } from './skill-words';

export { COMMON_PANE_TABS as SKILL_PANE_TABS } from '../lists/rail-tabs';
export {
  isSubjectReadonly as skillFormReadonly,
  mayDeleteSubject as mayDeleteSkill,
  subjectPermissionSource as skillPermissionSource,
  waitsForPermissionRead as waitsForSkillPermission,
} from '../lists/row-subject';

export type SkillPanelSubject = RowSubject<AgentSkill>;

export const skillPanelSubject = rowSubject<AgentSkill>;
export const subjectSkill = subjectRow<AgentSkill>;

export function skillPanelTitle(subject: SkillPanelSubject): string {
  if (subject.kind === 'saved') return `/${subject.row.key}`;
  return subject.kind === 'new' ? NEW_SKILL_TITLE : '技能';
}

/** A reader who may not edit may look, but not restore. */
export const showsSkillHistory = (subject: SkillPanelSubject) => subject.kind === 'saved';

export const skillRailPanes = (permissionShown: boolean) => panesDrawn(SKILL_PANES, permissionShown);

/** The form's own error comes first: it stopped a press that came after the site's last refusal. */
export function skillFormErrorLine(form: {
  error: string;
  ownError: string;
  subject: SkillPanelSubject;
  pane: string;
  permissionStatus: DraftStatus;
}): string {
  return form.ownError || form.error || permissionReadFailure(form.subject, form.pane, form.permissionStatus);
}

export function skillHistoryFields(record: {
  content?: Record<string, unknown>;
}): { label: string; value: string }[] {
  return (['label', 'description', 'prompt'] as const).map((field) => ({
    label: SKILL_FIELD_LABELS[field],
    value: recordText(record, field),
  }));
}
