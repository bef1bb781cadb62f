/*
 * Keeps the skill form's values and turns them into requests. A draft starts from a stored skill
 * or from nothing, and a template may then fill it. skillDraftShape gives the text for comparing
 * drafts, and skillDraftProblem finds blank texts. A save sends differences only, while a new
 * skill sends all its texts.
 */
import type { NewPermissionFields } from '../../../permission/form-permission-rules';
import type { PermissionFields } from '../../../permission/permission-answer';
import { changedFields } from '../../../form/changed-fields';
import { shapeOf } from '../../../form/draft-shape';
import { REQUIRED_FIELDS_PROBLEM } from '../lists/list-words';
import { type SharingBoxes, sharingFieldOf } from '../lists/template-sharing';
import type { AgentSkill, NewSkillPayload, SkillSavePayload, SkillTemplateStart } from './skill-requests';

export interface SkillDraft extends SharingBoxes {
  /** Only sent for a new skill. */
  key: string;
  label: string;
  description: string;
  prompt: string;
  /** The template from which a new skill was started. */
  templateId: string | null;
}

/**
 * Null gives the blank draft of a new skill, which cannot be shared because `mayShare` is false.
 */
export function skillDraftOf(skill: AgentSkill | null): SkillDraft {
  return {
    key: skill?.key ?? '',
    label: skill?.label ?? '',
    description: skill?.description ?? '',
    prompt: skill?.prompt ?? '',
    sharedAsTemplate: skill?.shared_as_template ?? false,
    mayShare: skill?.can_share ?? false,
    templateId: null,
  };
}

/**
 * Replaces all the texts, including typed ones, but keeps the sharing values of `draft`.
 */
export function skillDraftFromTemplate(draft: SkillDraft, start: SkillTemplateStart): SkillDraft {
  return {
    ...draft,
    templateId: start.id,
    key: start.key,
    label: start.name,
    description: start.description,
    prompt: start.prompt,
  };
}

/**
 * `mayShare` is a right and not an edit, so a change of it alone must not make the form look
 * unsaved.
 */
export function skillDraftShape({ mayShare: _mayShare, ...edited }: SkillDraft): string {
  return shapeOf(edited);
}

/**
 * The key is not checked here. Text of only spaces counts as blank, the prompt's too, although the
 * prompt is sent untrimmed.
 */
export function skillDraftProblem({ label, description, prompt }: SkillDraft): string {
  return [label, description, prompt].some((text) => text.trim() === '') ? REQUIRED_FIELDS_PROBLEM : '';
}

/** `saved` is the draft made from the stored skill. */
export function skillSavePayload(
  draft: SkillDraft,
  saved: SkillDraft,
  extra: PermissionFields = {},
): SkillSavePayload {
  // Both sides go through wordsOf, so a space typed after the label is gone before they are
  // compared.
  return {
    ...changedFields(wordsOf(draft), wordsOf(saved)),
    ...sharingFieldOf(draft, saved),
    ...extra,
  };
}

export function newSkillPayload(
  draft: SkillDraft,
  key: string,
  newFields: NewPermissionFields,
): NewSkillPayload {
  // The key comes from the parameter and not from `draft.key`. Without a template,
  // `shared_template_id` is left out rather than sent as null.
  return {
    key,
    ...wordsOf(draft),
    ...(draft.templateId && { shared_template_id: draft.templateId }),
    ...newFields,
  };
}

/** The prompt is not trimmed, because its indentation may matter. */
function wordsOf({ label, description, prompt }: SkillDraft) {
  return { label: label.trim(), description: description.trim(), prompt };
}
