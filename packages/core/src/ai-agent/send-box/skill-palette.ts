/*
 * Describes the list of skills that opens after "/": what is listed, what a choice inserts and
 * which text a search looks at.
 */
import type { Conversation } from '../../conversation/conversation';
import type { PaletteCollection } from '../../conversation/palette-collection';
import { noneWords } from '../../async/read';

export const SKILL_PALETTE_NO_MATCH = noneWords('沒有匹配的技能');

export interface PaletteSkill {
  /** The word that the person types after "/". */
  key: string;
  label: string;
  description: string;
}

export function skillPaletteCollection(skills: readonly PaletteSkill[]): PaletteCollection<PaletteSkill> {
  return {
    trigger: '/',
    items: skills,
    insertOf: skillPaletteInsertOf,
    lookupOf: skillPaletteLookupOf,
    labelOf: (skill) => skill.label,
    detailOf: (skill) => skill.description,
    noMatch: SKILL_PALETTE_NO_MATCH,
  };
}

/** The id of the Agent whose skills are listed after "/". Null if none is picked. */
export function skillPaletteAgentOf(
  conversation: Pick<Conversation, 'custom_agent_id'> | null,
  selectedAgent: string | null,
): string | null {
  // The Agent of an open conversation wins over the selected one. An empty id counts as none.
  return conversation?.custom_agent_id || selectedAgent || null;
}

export function skillPaletteInsertOf(skill: PaletteSkill): string {
  // A skill with the key 'plan' inserts '/plan', with no space after it.
  return `/${skill.key}`;
}

export function skillPaletteLookupOf(skill: PaletteSkill): string {
  // Holds both the key and the label, so that either can be matched. The description is shown but
  // is not part of this text.
  return `${skill.key} ${skill.label}`;
}
