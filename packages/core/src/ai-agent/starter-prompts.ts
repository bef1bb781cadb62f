import type { OfferedAgent } from '../conversation/chat-config';
import type { MergeStates } from '../form/merged-list';

export const STARTER_PROMPTS_LABEL = '範例提問';
export const STARTER_PROMPTS_NOTE =
  '在新對話的畫面顯示在 AI Agent 卡片的下方，按一下就放進送出框。空白的格子不會儲存。';
/** The accessible name of the group of prompt buttons. */
export const STARTER_PROMPTS_GROUP_LABEL = '範例提問';

const BOX_COUNT = 4;

export function starterPromptBoxLabel(index: number): string {
  return `${STARTER_PROMPTS_LABEL} ${index + 1}`;
}

/** Always four boxes. A row from an older site has no list of prompts. */
export function starterPromptBoxesOf(saved: readonly string[] | null | undefined): string[] {
  return Array.from({ length: BOX_COUNT }, (_, index) => saved?.[index] ?? '');
}

/**
 * Merges the prompts box by box. If another window has filled a box in which this person has written too, its prompt
 * moves to an empty box.
 */
export function mergedStarterPrompts({ before, changed, newest }: MergeStates<readonly string[]>): string[] {
  const isMine = (index: number) => changed[index] !== before[index];
  // The prompts that were written here, and those that they have replaced. The other window may still have both.
  const settled = new Set(changed.flatMap((mine, index) => (isMine(index) ? [mine, before[index]] : [])));
  const theirs = newest.map((prompt) => (settled.has(prompt) ? '' : prompt));
  const displaced = theirs.filter((prompt, index) => prompt !== '' && isMine(index));
  return changed.map((mine, index) => (isMine(index) ? mine : theirs[index] || (displaced.shift() ?? '')));
}

export function starterPromptsToSave(boxes: readonly string[]): string[] {
  return boxes.map((box) => box.trim()).filter((box) => box !== '');
}

/** None for the Default Agent, which replies when no card is picked. */
export function starterPromptsOf(agent: OfferedAgent | null): readonly string[] {
  return (!agent?.isDefault && agent?.starterPrompts) || [];
}
