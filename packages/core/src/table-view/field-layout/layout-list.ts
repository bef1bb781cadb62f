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
import { retypedDefault } from '../../custom-table/field-layout/retyped-default';
import { inDrawnOrder } from '../../custom-table/field-layout/in-drawn-order';
import type { FieldDraft } from '../../custom-table/field-editor/field-draft';
import type { BuiltinField } from '../../custom-table/table/builtin-names';
import type { LayoutFields } from './layout-fields';

/**
 * A field in the layout of a view while it is being edited. Fields that are not shown, such as disabled ones, are
 * included, so that they keep their place.
 */
export interface LayoutSlot {
  /** `title`, `content`, `field:{id}`, or the client key of a field that is not saved yet. */
  key: string;
  width: FieldWidth;
  hidden: boolean;
  /** Includes settings that do not suit the field's current type. */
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
  /** The settings that suit the field's current type. */
  settings: CardSettings;
}

/** The divider is between the shown and the hidden fields. */
export type FieldLayoutItem = FieldLayoutCard | { kind: 'divider'; key: typeof DIVIDER_KEY };

type Slots = readonly LayoutSlot[];

const keyOfSlot = ({ key }: LayoutSlot) => key;

/** `cards` are the fields that the view shows, in their order. */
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

/** Null if the table does not show the field now. */
function layoutCardOf(slot: LayoutSlot, fields: LayoutFields): FieldLayoutCard | null {
  const { key, hidden } = slot;
  const field = fields.byKey.get(key);
  const was = fields.saved.get(field?.id ?? -1);
  const { default_value: value } = slot.settings;
  const kept =
    field && was ? { ...slot.settings, default_value: retypedDefault(was, field, value) } : slot.settings;
  const cardOf = (card: SettingsCard, own: Pick<FieldLayoutCard, 'builtin' | 'field' | 'name' | 'width'>) =>
    ({ kind: 'card', key, hidden, settings: settingsForCard(kept, card), ...own }) as const;

  if (key === 'title' || key === 'content') {
    const isOff = key === 'title' ? fields.titleHidden : fields.contentHidden;
    return isOff
      ? null
      : cardOf(key, { builtin: key, field: null, name: fields.builtinNames[key], width: 'full' });
  }
  return field && !field.is_hidden
    ? cardOf({ field }, { builtin: null, field, name: field.name, width: slot.width })
    : null;
}

/**
 * Adds the fields that the layout lacks. New fields come last, as in a row. 標題 and 內容 are only shown if they are in the
 * layout.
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

/** The shown fields with 標題 first, then the divider, then the hidden fields. */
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

/** Sorts the fields by `keys`. Those after the divider become hidden. */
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

/** A field that is hidden becomes the first of the hidden ones. */
export const withCardHidden = (keys: readonly string[], key: string): string[] =>
  keys.flatMap((each) => (each === DIVIDER_KEY ? [DIVIDER_KEY, key] : each === key ? [] : [each]));

/** A field that is shown becomes the last of the shown ones. */
export const withCardShown = (keys: readonly string[], key: string): string[] =>
  keys.flatMap((each) => (each === DIVIDER_KEY ? [key, DIVIDER_KEY] : each === key ? [] : [each]));

/** The field in the form that the rules for its settings need. */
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

const sentKeyOf = ({ key, field }: FieldLayoutCard, sentToken: (draft: FieldDraft) => string) =>
  (field ? sentToken(field) : key) as FieldLayoutToken;
