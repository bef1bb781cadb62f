/*
 * Shows the template behind a skill in the shared card, with a rating and a sync.
 * `useTemplateSync` gets the request for this skill and the callback for the new row, and its view
 * tells the card how far the sync has come.
 */
import { useQueryClient } from '@tanstack/react-query';
import { TemplateSourceCard } from '@velmora/app-shared/template/template-source-card';
import { syncAgentSkillFromTemplate, type AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { SKILL_SYNC_QUESTION } from '@velmora/core/ai-agent/settings/skills/skill-words';
import type { TemplateSource } from '@velmora/core/template/template-records';
import { templateSyncQuestion } from '@velmora/core/template/template-sync';
import type { SkillDraftStore } from '@velmora/hooks/ai-agent/settings/skills/skill-draft-store';
import { putSkillTemplateRating } from '@velmora/hooks/ai-agent/settings/skills/use-agent-skills';
import { sharedSkillTemplatesKey } from '@velmora/hooks/ai-agent/settings/skills/use-shared-skill-templates';
import { useTemplateSync } from '@velmora/hooks/template/use-template-sync';
import { useStore } from 'zustand';

export interface SkillTemplateSourceProps {
  skill: AgentSkill;
  source: TemplateSource;
  /**
   * Takes the sync away from the card by passing null for it; the rating callback is passed either
   * way.
   */
  readonly: boolean;
  store: SkillDraftStore;
  onSynced(row: AgentSkill): void;
}

/** The template that the skill was started from. */
export function SkillTemplateSource({ skill, source, readonly, store, onSynced }: SkillTemplateSourceProps) {
  const client = useQueryClient();
  const view = useTemplateSync((http) => syncAgentSkillFromTemplate(http, skill.id), onSynced);
  // `isUnsaved` is evaluated only while the sync question is open. At other times the selector
  // gives the same value after each edit, so typing in the form does not render the card.
  const unsaved = useStore(store, (state) => view.asking && state.isUnsaved(readonly));
  return (
    <TemplateSourceCard
      source={source}
      cardsKey={sharedSkillTemplatesKey()}
      onRated={(rating) => putSkillTemplateRating(client, skill.id, rating)}
      sync={readonly ? null : { view, question: templateSyncQuestion(SKILL_SYNC_QUESTION, unsaved) }}
    />
  );
}
