/*
 * Builds the menu of thinking levels for a chat model and decides which entry appears as chosen.
 * The model's own level words are turned into options first, then the picked value is matched
 * against them. A pick that the model lacks is replaced only in what is shown, while the pick
 * itself is passed on unchanged in the menu. So going back to a model that has the level shows it
 * again.
 */
import type { ChatModel, ChatOption } from '../../conversation/chat-config';
import {
  AUTO_PICK,
  AUTO_PICK_LABEL,
  menuEntryOf,
  type MenuPick,
  type PickMenu,
  pickValueOf,
} from './menu-pick';
import type { ModelOffer } from './model-pick';

export type LevelOffer = Pick<ModelOffer, 'thinkingLevels' | 'allThinkingLevels'>;

/** The levels that this build can sort, from least to most thinking. Their names come from the site. */
export const THINKING_LEVEL_ORDER = ['none', 'minimal', 'low', 'medium', 'high', 'xhigh', 'max'];

export const AUTO_LEVEL_ENTRY = {
  value: AUTO_PICK,
  label: AUTO_PICK_LABEL,
  description: '依訊息決定要思考多深',
};

export function thinkingMenuOf(
  model: ChatModel | null,
  offer: LevelOffer,
  picked: MenuPick,
  { offersAuto }: { offersAuto: boolean },
): PickMenu {
  const levels = thinkingLevelsOf(model, offer);
  const drawn = levels.length > 1;
  const hasAuto = offersAuto && drawn;
  // Without an automatic entry, an automatic pick shows the first level: levels medium and odd
  // with `offersAuto` false show medium. With no levels at all it is null.
  const shownForAuto = hasAuto ? AUTO_PICK : (levels[0]?.value ?? null);
  return {
    entries: [...(hasAuto ? [AUTO_LEVEL_ENTRY] : []), ...levels.map(menuEntryOf)],
    shownValue: picked.auto ? shownForAuto : shownThinkingLevel(picked.value, levels),
    pickedValue: pickValueOf(picked),
    drawn,
  };
}

export function thinkingLevelsOf(model: ChatModel | null, offer: LevelOffer): readonly ChatOption[] {
  const { thinkingLevels, allThinkingLevels } = offer;
  // A model without level words of its own, or an offer without the full list, gets the general
  // levels.
  if (!model?.thinkingLevels?.length || allThinkingLevels.length === 0) return thinkingLevels;
  return model.thinkingLevels.map(
    (word) =>
      allThinkingLevels.find(({ value }) => value === word) ?? { value: word, label: word, description: '' },
  );
}

export function shownThinkingLevel(picked: string, levels: readonly ChatOption[]): string | null {
  const words = levels.map(({ value }) => value);
  // An empty list must be caught here, because `nearestThinkingLevel` would return the pick
  // itself.
  return words.length > 0 ? nearestThinkingLevel(picked, words) : null;
}

/** The level that is nearest to the picked one. If two are equally near, the lower one. */
export function nearestThinkingLevel(picked: string, levels: readonly string[]): string {
  const [first] = levels;
  if (first === undefined || levels.includes(picked)) return picked;
  // An unknown word has no distance to anything, so the first level stands in.
  if (!isPlaced(picked)) return first;

  const distanceOf = (level: string) => Math.abs(placeOf(level) - placeOf(picked));
  const [nearest] = levels
    .filter(isPlaced)
    .sort((one, other) => distanceOf(one) - distanceOf(other) || placeOf(one) - placeOf(other));
  return nearest ?? first;
}

function isPlaced(level: string): boolean {
  return THINKING_LEVEL_ORDER.includes(level);
}

function placeOf(level: string): number {
  return isPlaced(level) ? THINKING_LEVEL_ORDER.indexOf(level) : THINKING_LEVEL_ORDER.length;
}
