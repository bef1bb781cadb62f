import {
  agentDraftOf,
  agentDraftShape,
  agentSavePayload,
  agentTextsOf,
  mergeAgentLists,
  type AgentDraft,
} from '@velmora/core/ai-agent/settings/agents/agent-draft';
import {
  agentSaveFailureOf,
  type AgentRefusal,
} from '@velmora/core/ai-agent/settings/agents/agent-field-errors';
import type { AgentSavePayload, CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import type { KnowledgePage } from '@velmora/core/ai-agent/settings/knowledge/knowledge-pages';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import { createStore, useStore, type StoreApi } from 'zustand';
import { rowDraftOf, type RowDraft } from '../../../form/row-draft';
import type { RowBinding, SaveStep } from '../forms/use-row-form';

export interface AgentTypes {
  row: CustomAgent;
  boxes: AgentDraft;
  payload: AgentSavePayload;
  /** New agents are created in a dialog, so this form only edits saved ones. */
  newPayload: never;
  deleted: { bound_conversations: number };
}

export type AgentBinding = RowBinding<AgentTypes, 'setting'>;

export interface AgentDraftState extends RowDraft<CustomAgent, AgentDraft>, AgentRefusal {
  /** The pages that were added with 加入文檔. The site's list describes only saved pages, so these are shown from here. */
  knownPages: readonly KnowledgePage[];
  /** The pages that were added before the last save. They are shown until the site's list describes them. */
  earlierPages: readonly KnowledgePage[];
  rememberPage(page: KnowledgePage): void;
  prepareSave(form: {
    readonly: boolean;
    saving: boolean;
    extra: PermissionFields;
  }): SaveStep<AgentSavePayload>;
}

export type AgentDraftStore = StoreApi<AgentDraftState>;

const NO_REFUSAL: AgentRefusal = { fieldErrors: {}, errorAbovePanes: '' };

/** Holds the values of all panes of the form, because panes that are not open are not mounted. */
export function createAgentDraftStore(agent: CustomAgent): AgentDraftStore {
  return createStore<AgentDraftState>((set, get) => {
    const rules = {
      boxesOf: (row: CustomAgent | null) => agentDraftOf(row ?? agent),
      shapeOf: agentDraftShape,
      mergeLists: mergeAgentLists,
      copiedFrom: agentTextsOf,
    };
    const draft = rowDraftOf(rules, agent, set, get);
    return {
      ...draft,
      ...NO_REFUSAL,
      knownPages: [],
      earlierPages: [],
      rememberPage: (page) =>
        set({ knownPages: [...get().knownPages.filter(({ id }) => id !== page.id), page] }),
      applySaved(row, sent) {
        set({ earlierPages: [...get().earlierPages, ...get().knownPages], knownPages: [] });
        draft.applySaved(row, sent);
      },
      fill(row, since) {
        draft.fill(row, since);
        set({ ...NO_REFUSAL, knownPages: [], earlierPages: [] });
      },
      fail: (failure) =>
        set({ failure, ...(failure ? agentSaveFailureOf(failure.error, failure.line) : NO_REFUSAL) }),
      prepareSave({ readonly, saving, extra }) {
        if (readonly || saving) return { kind: 'nothing' };
        const { boxes, saved } = get();
        return { kind: 'send', payload: agentSavePayload(boxes, saved, extra) };
      },
    };
  });
}

/** Select one field at a time, so that typing draws only its own input again. */
export function useAgentDraft<Part>(store: AgentDraftStore, select: (draft: AgentDraft) => Part): Part {
  return useStore(store, ({ boxes }) => select(boxes));
}
