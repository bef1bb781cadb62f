import type { CreateAgentPayload } from './agent-requests';

/** The state of the 建立 AI Agent dialog. */
export interface AgentCreateDraft {
  /** As typed, with spaces. */
  name: string;
  /** Null while the card for an empty agent is picked. */
  templateId: string | null;
  /** Empty until a place is picked. */
  place: string;
}

export const EMPTY_AGENT_CREATE_DRAFT: AgentCreateDraft = { name: '', templateId: null, place: '' };

export function withTemplatesRead(draft: AgentCreateDraft, { start }: { start: string }): AgentCreateDraft {
  return { ...draft, place: draft.place || start };
}

/** A template's name is only filled into an empty box, so a typed name is never overwritten. */
export function withTemplatePicked(
  draft: AgentCreateDraft,
  card: { id: string; name: string },
): AgentCreateDraft {
  return { ...draft, templateId: card.id, name: draft.name.trim() === '' ? card.name : draft.name };
}

export const withBlankPicked = (draft: AgentCreateDraft): AgentCreateDraft => ({
  ...draft,
  templateId: null,
});

export const withPlacePicked = (draft: AgentCreateDraft, place: string): AgentCreateDraft => ({
  ...draft,
  place,
});

export const withNameTyped = (draft: AgentCreateDraft, name: string): AgentCreateDraft => ({
  ...draft,
  name,
});

export function mayCreateAgent({ name, place }: AgentCreateDraft, creating: boolean): boolean {
  return name.trim() !== '' && place !== '' && !creating;
}

export function createAgentPayload({ name, place, templateId }: AgentCreateDraft): CreateAgentPayload {
  return { name: name.trim(), place, ...(templateId !== null && { shared_template_id: templateId }) };
}
