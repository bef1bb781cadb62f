import {
  cardSettingsOf,
  settingsAsSent,
  settingsForCard,
  type SettingsCard,
} from '../../custom-table/field-layout/card-settings';
import { DIVIDER_KEY } from '../../custom-table/field-layout/divider-key';
import type {
  CardSettings,
  FieldLayoutEntry,
  FieldLayoutToken,
  FieldWidth,
} from '../../custom-table/field-layout/field-layout';
import { inDrawnOrder } from '../../custom-table/field-layout/in-drawn-order';
import type { FieldDraft } from '../../custom-table/field-editor/field-draft';
import type { BuiltinField } from '../../custom-table/table/builtin-names';
import type { LayoutFields } from './layout-fields';

/**
 * One card of a view's layout while it is edited. A card that cannot be drawn now, such as that of a disabled field,
 * keeps its slot and so returns to its place.
 */
export interface LayoutSlot {
  /** `title`, `content`, `field:{id}`, or the client key of a field that is not saved yet. */
  key: string;
  width: FieldWidth;
  hidden: boolean;
  /** Also those that the card does not take now. */
  settings: CardSettings;
}

export interface FieldLayoutCard {
  kind: 'card';
  key: string;
  /** Null for a field. */
  builtin: BuiltinField | null;
  field: FieldDraft | null;
  name: string;
  width: FieldWidth;
  hidden: boolean;
  /** Those that the card takes. */
  settings: CardSettings;
}

/** The divider stands between the shown and the hidden cards. */
export type FieldLayoutItem = FieldLayoutCard | { kind: 'divider'; key: typeof DIVIDER_KEY };

type Slots = readonly LayoutSlot[];

const keyOfSlot = ({ key }: LayoutSlot) => key;

/** `cards` are those that the view draws, in their order. */
export function openingSlots(
  stored: readonly FieldLayoutEntry[],
  cards: readonly FieldLayoutEntry[],
): LayoutSlot[] {
  const isNew = ({ entry }: FieldLayoutEntry) => !stored.some((each) => each.entry === entry);
  const all = [...stored, ...cards.filter(isNew)].map((entry): LayoutSlot => ({
    key: entry.entry,
    width: entry.width,
    hidden: entry.hidden,
    settings: cardSettingsOf(entry),
  }));
  return inDrawnOrder(
    cards.map(({ entry }) => entry),
    all,
    keyOfSlot,
  );
}

/** Null while the table does not draw the card. */
export function layoutCardOf(slot: LayoutSlot, fields: LayoutFields): FieldLayoutCard | null {
  const { key, hidden } = slot;
  const cardOf = (card: SettingsCard, own: Pick<FieldLayoutCard, 'builtin' | 'field' | 'name' | 'width'>) =>
    ({ kind: 'card', key, hidden, settings: settingsForCard(slot.settings, card), ...own }) as const;

  if (key === 'title' || key === 'content') {
    const isOff = key === 'title' ? fields.titleHidden : fields.contentHidden;
    return isOff
      ? null
      : cardOf(key, { builtin: key, field: null, name: fields.builtinNames[key], width: 'full' });
  }
  const field = fields.byKey.get(key);
  return field && !field.is_hidden
    ? cardOf({ field }, { builtin: null, field, name: field.name, width: slot.width })
    : null;
}

/**
 * The list with a slot for every card of the table. A field that was added in the same box stands last, as it would in
 * a row; 標題 and 內容 are drawn there only if the layout names them.
 */
export function withMissingSlots(list: Slots, { byKey }: LayoutFields): Slots {
  const named = new Set(list.map(keyOfSlot));
  const slotOf = (key: string, width: FieldWidth, hidden: boolean) => ({ key, width, hidden, settings: {} });
  const missing = [
    ...[...byKey.keys()].map((key) => slotOf(key, 'third', false)),
    slotOf('title', 'full', true),
    slotOf('content', 'full', true),
  ].filter(({ key }) => !named.has(key));
  return missing.length === 0 ? list : [...list, ...missing];
}

/** The shown cards with 標題 first, the divider, and the hidden cards. */
export function layoutItemsOf(list: Slots, fields: LayoutFields): FieldLayoutItem[] {
  const cards = withMissingSlots(list, fields).flatMap((slot) => layoutCardOf(slot, fields) ?? []);
  const shown = cards.filter(({ hidden }) => !hidden);
  return [
    ...shown.filter(({ builtin }) => builtin === 'title'),
    ...shown.filter(({ builtin }) => builtin !== 'title'),
    { kind: 'divider', key: DIVIDER_KEY },
    ...cards.filter(({ hidden }) => hidden),
  ];
}

/** Puts the drawn items into the order of `keys`, among which the divider parts the shown from the hidden ones. */
export function slotsInOrder(keys: readonly string[], list: Slots, fields: LayoutFields): LayoutSlot[] {
  const divider = keys.indexOf(DIVIDER_KEY);
  const slots = withMissingSlots(list, fields).map((slot) => {
    const place = keys.indexOf(slot.key);
    return place < 0 || slot.hidden === place > divider ? slot : { ...slot, hidden: place > divider };
  });
  return inDrawnOrder(
    keys.filter((key) => key !== DIVIDER_KEY),
    slots,
    keyOfSlot,
  );
}

/** A card that is hidden comes first among the hidden ones. */
export const withCardHidden = (keys: readonly string[], key: string): string[] =>
  keys.flatMap((each) => (each === DIVIDER_KEY ? [DIVIDER_KEY, key] : each === key ? [] : [each]));

/** A card that is shown comes last among the shown ones. */
export const withCardShown = (keys: readonly string[], key: string): string[] =>
  keys.flatMap((each) => (each === DIVIDER_KEY ? [key, DIVIDER_KEY] : each === key ? [] : [each]));

/** The card as the rules of its settings ask about it. */
export const settingsCardOfItem = ({
  builtin,
  field,
}: Pick<FieldLayoutCard, 'builtin' | 'field'>): SettingsCard => (field ? { field } : (builtin ?? 'title'));

export const drawnCards = (items: readonly FieldLayoutItem[]): FieldLayoutCard[] =>
  items.filter((item) => item.kind === 'card');

export const layoutPieceOf = (
  drawn: readonly FieldLayoutCard[],
  sentToken: (draft: FieldDraft) => string,
): FieldLayoutEntry[] =>
  drawn.map((card) => ({
    ...settingsAsSent(card.settings),
    entry: sentKeyOf(card, sentToken),
    width: card.width,
    hidden: card.hidden,
  }));

export const sentKeyOf = ({ key, field }: FieldLayoutCard, sentToken: (draft: FieldDraft) => string) =>
  (field ? sentToken(field) : key) as FieldLayoutToken;
