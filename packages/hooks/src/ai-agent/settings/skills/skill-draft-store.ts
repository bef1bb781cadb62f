import {
  newSkillPayload,
  skillDraftFromTemplate,
  skillDraftOf,
  skillDraftProblem,
  skillDraftShape,
  skillSavePayload,
  type SkillDraft,
} from '@velmora/core/ai-agent/settings/skills/skill-draft';
import { skillKeyError, skillKeyRefusal } from '@velmora/core/ai-agent/settings/skills/skill-key';
import type {
  AgentSkill,
  NewSkillPayload,
  SkillSavePayload,
  SkillTemplateStart,
} from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { createStore, useStore, type StoreApi } from 'zustand';
import { rowDraftOf, type RowDraft, type RowDraftRules } from '../../../form/row-draft';
import type { RowBinding, RowFormSteps } from '../forms/use-row-form';

export interface SkillTypes {
  row: AgentSkill;
  boxes: SkillDraft;
  payload: SkillSavePayload;
  newPayload: NewSkillPayload;
  deleted: { agents_naming_key: number };
}

export type SkillBinding = RowBinding<SkillTypes, 'skill'>;

/** Why the last save failed. The reason may come from the form or the site. */
interface SkillRefusal {
  /** Shown under the key of a new skill. */
  keyError: string;
  /** Shown as the error of the whole form. */
  errorLine: string;
}

export interface SkillDraftState
  extends
    RowDraft<AgentSkill, SkillDraft>,
    SkillRefusal,
    Required<Omit<RowFormSteps<SkillTypes, 'basic'>, 'hasIncomplete'>> {
  /** Fills the form of a new skill from a template. The values count as unsaved. */
  startFrom(start: SkillTemplateStart): void;
}

export type SkillDraftStore = StoreApi<SkillDraftState>;

const NO_REFUSAL: SkillRefusal = { keyError: '', errorLine: '' };

const rules: RowDraftRules<AgentSkill, SkillDraft> = {
  boxesOf: skillDraftOf,
  shapeOf: skillDraftShape,
  copiedFrom: ({ templateId: _templateId, ...typed }) => typed,
};

export function createSkillDraftStore(skill: AgentSkill | null): SkillDraftStore {
  return createStore<SkillDraftState>((set, get) => {
    const draft = rowDraftOf(rules, skill, set, get);
    const isNew = () => get().rowId === null;

    function refuses(refusal: SkillRefusal): boolean {
      set({ ...refusal, failure: null });
      return refusal.keyError !== '' || refusal.errorLine !== '';
    }

    return {
      ...draft,
      ...NO_REFUSAL,
      startFrom: (start) => set({ boxes: skillDraftFromTemplate(get().boxes, start), ...NO_REFUSAL }),
      applySaved(row, sent) {
        draft.applySaved(row, sent);
        // The key may have been edited during the first save, but it cannot be changed after that.
        draft.edit({ key: row.key });
      },
      fill(row, since) {
        draft.fill(row, since);
        set(NO_REFUSAL);
      },
      fail(failure) {
        const refusal = isNew() ? skillKeyRefusal(failure?.error) : null;
        set({
          failure,
          keyError: refusal?.keyError ?? '',
          errorLine: refusal?.otherError ?? failure?.line ?? '',
        });
      },
      prepareSave({ readonly, saving, extra }) {
        if (readonly || saving) return { kind: 'nothing' };
        const { boxes, saved } = get();
        if (refuses({ keyError: '', errorLine: skillDraftProblem(boxes) })) return { kind: 'refused' };
        return { kind: 'send', payload: skillSavePayload(boxes, saved, extra) };
      },
      prepareCreate({ saving, newFields }) {
        if (saving || !newFields) return { kind: 'nothing' };
        const { boxes } = get();
        const key = boxes.key.trim();
        const keyError = skillKeyError(key);
        if (refuses({ keyError, errorLine: keyError ? '' : skillDraftProblem(boxes) }))
          return { kind: 'refused' };
        return { kind: 'send', payload: newSkillPayload(boxes, key, newFields) };
      },
      paneOfRefusal() {
        const { keyError, failure } = get();
        return isNew() && (keyError || !failure) ? 'basic' : null;
      },
    };
  });
}

/** Select one field at a time, so that typing draws only its own input again. */
export function useSkillDraft<Part>(store: SkillDraftStore, select: (draft: SkillDraft) => Part): Part {
  return useStore(store, ({ boxes }) => select(boxes));
}
