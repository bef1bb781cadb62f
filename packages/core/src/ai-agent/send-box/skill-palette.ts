import type { Conversation } from '../../conversation/conversation';
import type { PaletteCollection } from '../../conversation/palette-collection';
import { noneWords } from '../../async/read';

export const SKILL_PALETTE_NO_MATCH = noneWords('沒有匹配的技能');

export interface PaletteSkill {
  /** What the person types after "/". */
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

/** The Agent whose skills "/" lists. An empty id names none, so a chat between people lists no skills. */
export function skillPaletteAgentOf(
  conversation: Pick<Conversation, 'custom_agent_id'> | null,
  selectedAgent: string | null,
): string | null {
  return conversation?.custom_agent_id || selectedAgent || null;
}

export function skillPaletteInsertOf(skill: PaletteSkill): string {
  return `/${skill.key}`;
}

export function skillPaletteLookupOf(skill: PaletteSkill): string {
  return `${skill.key} ${skill.label}`;
}
