import type { CustomTableField } from '../field/custom-table-field';
import { builtinNameOf, type BuiltinField } from '../table/builtin-names';
import type { CustomTable } from '../table/custom-table';
import { editsEntry, type FieldAccessMap, type OptionAccess } from '../table/field-access';
import { enabledFields, inFieldOrder } from '../table/table-fields';
import { isFilledByPeople, cardSettingsOf, settingsForCard, type SettingsCard } from './card-settings';
import { affixOf, type FieldAffix } from './field-affix';
import {
  fieldIdOf,
  fieldTokenOf,
  type CardSettings,
  type FieldLayoutEntry,
  type FieldLayoutToken,
  type FieldWidth,
} from './field-layout';

interface BuiltinCard {
  /** Only set if the table has renamed the field. */
  name?: string;
  settings?: CardSettings;
}

/** One field in the dialog of a row. */
export type RowLayoutEntry =
  | ({ kind: 'title' } & BuiltinCard)
  | ({ kind: 'body' } & BuiltinCard)
  | {
      kind: 'field';
      field: CustomTableField;
      width: FieldWidth;
      affix?: FieldAffix;
      settings?: CardSettings;
    };

type Stored = readonly FieldLayoutEntry[] | null | undefined;
type Enabled = ReadonlyMap<number, CustomTableField>;
type CardsTable = Pick<
  CustomTable,
  'fields' | 'fields_above_content' | 'title_hidden' | 'content_hidden' | 'title_label' | 'content_label'
>;

/** The layout of a view that has none of its own. New views start with it. */
export function tableFieldLayout({
  fields,
  fields_above_content: above = fields.length,
}: Pick<CustomTable, 'fields' | 'fields_above_content'>): FieldLayoutEntry[] {
  const cards = inFieldOrder(fields).map(({ id }) => cardOf(fieldTokenOf(id), 'third'));
  return [
    cardOf('title', 'full'),
    ...cards.slice(0, above),
    cardOf('content', 'full'),
    ...cards.slice(above),
  ];
}

/** The fields of a view: those in its stored layout that the table still has, then new ones. */
export function fieldLayoutCards(table: CardsTable, fieldLayout: Stored): FieldLayoutEntry[] {
  const enabled = enabledById(table);
  const kept = (fieldLayout ?? tableFieldLayout(table)).flatMap((stored): FieldLayoutEntry[] => {
    const drawn = resolvedEntry(table, enabled, stored);
    if (!drawn) return [];
    const { entry, hidden } = stored;
    return [{ ...drawn.settings, entry, width: drawn.kind === 'field' ? drawn.width : 'full', hidden }];
  });
  const named = new Set<string>(kept.map(({ entry }) => entry));
  const added = [...enabled.keys()].map(fieldTokenOf).filter((token) => !named.has(token));
  return titleFirst([...kept, ...added.map((token) => cardOf(token, 'third'))], ({ hidden }) => !hidden);
}

/** The fields of a row that a view shows. If a person can fill in none of them, the hidden ones are shown too. */
export function rowLayoutOf(table: CardsTable, fieldLayout: Stored): RowLayoutEntry[] {
  const cards = fieldLayoutCards(table, fieldLayout);
  const shown = drawnEntries(
    table,
    cards.filter(({ hidden }) => !hidden),
  );
  return shown.some(isFilledByAPerson)
    ? shown
    : drawnEntries(
        table,
        titleFirst(cards, () => true),
      );
}

function drawnEntries(table: CardsTable, cards: readonly FieldLayoutEntry[]): RowLayoutEntry[] {
  const enabled = enabledById(table);
  return cards.flatMap((card) => resolvedEntry(table, enabled, card) ?? []);
}

/** Null if the table does not have or show this field now. */
function resolvedEntry(table: CardsTable, enabled: Enabled, stored: FieldLayoutEntry): RowLayoutEntry | null {
  const card = settingsCardOf(stored.entry, enabled);
  if (!card) return null;
  const kept = settingsForCard(cardSettingsOf(stored), card);
  const settings = Object.keys(kept).length > 0 ? { settings: kept } : {};
  const builtin = (label: string | null) => ({ ...(label?.trim() && { name: label.trim() }), ...settings });

  if (card === 'title') return table.title_hidden ? null : { kind: 'title', ...builtin(table.title_label) };
  if (card === 'content')
    return table.content_hidden ? null : { kind: 'body', ...builtin(table.content_label) };
  const affix = affixOf(kept, card.field);
  return { kind: 'field', field: card.field, width: stored.width, ...(affix && { affix }), ...settings };
}

export function settingsCardOf(
  token: string,
  enabled: Enabled,
): Extract<SettingsCard, string> | { field: CustomTableField } | null {
  if (token === 'title' || token === 'content') return token;
  const field = enabled.get(fieldIdOf(token) ?? NaN);
  return field ? { field } : null;
}

/** The settings of all fields in a view, including hidden ones. Fields without settings are left out. */
export function cardSettingsIn(
  table: Pick<CustomTable, 'fields'>,
  fieldLayout: Stored,
): ReadonlyMap<FieldLayoutToken, CardSettings> {
  const enabled = enabledById(table);
  const byToken = new Map<FieldLayoutToken, CardSettings>();
  for (const stored of fieldLayout ?? []) {
    const card = settingsCardOf(stored.entry, enabled);
    const settings = card ? settingsForCard(cardSettingsOf(stored), card) : {};
    if (Object.keys(settings).length > 0) byToken.set(stored.entry, settings);
  }
  return byToken;
}

/** By field id, including fields that the view hides. */
export function fieldAffixesIn(
  table: Pick<CustomTable, 'fields'>,
  fieldLayout: Stored,
): ReadonlyMap<number, FieldAffix> {
  const settings = cardSettingsIn(table, fieldLayout);
  return new Map(
    enabledFields(table).flatMap((field) => {
      const affix = affixOf(settings.get(fieldTokenOf(field.id)) ?? {}, field);
      return affix ? [[field.id, affix] as const] : [];
    }),
  );
}

/** By field id, including fields that the view hides. */
export function fieldWidthsIn(
  table: Pick<CustomTable, 'fields'>,
  fieldLayout: Stored,
): ReadonlyMap<number, FieldWidth> {
  const widths = new Map(fieldLayout?.map(({ entry, width }) => [entry, width]));
  return new Map(enabledFields(table).map(({ id }) => [id, widths.get(fieldTokenOf(id)) ?? 'third']));
}

type Layout = readonly RowLayoutEntry[];

export const layoutTitleName = (layout: Layout): string => nameIn(layout, 'title', 'title');
export const layoutBodyName = (layout: Layout): string => nameIn(layout, 'body', 'content');
export const layoutShowsTitle = (layout: Layout): boolean => layout.some(({ kind }) => kind === 'title');
export const layoutShowsBody = (layout: Layout): boolean => layout.some(({ kind }) => kind === 'body');

const isFilledByAPerson = (entry: RowLayoutEntry): boolean =>
  entry.kind !== 'field' || isFilledByPeople(entry.field);

/** A field in the dialog of a row. */
export interface RowModalCell {
  field: CustomTableField;
  width: FieldWidth;
  affix: FieldAffix | null;
  required: boolean;
  /** The field is required and empty, so the row cannot be saved. */
  flagged: boolean;
  readonly: boolean;
  /** The ids of the options that the person may select or remove. Null if all of them. */
  editableOptions: readonly string[] | null;
}

export interface RowAccess {
  fieldAccess?: FieldAccessMap | undefined;
  optionAccess?: OptionAccess | undefined;
}

/**
 * The fields before and after the body. They are separated here rather than by CSS, so that the keyboard and screen
 * readers use the visible order.
 */
export function cellsAroundBody(
  layout: Layout,
  { fieldAccess, optionAccess }: RowAccess,
  flagged: readonly string[] = [],
): { above: RowModalCell[]; below: RowModalCell[] } {
  const cells = (entries: Layout) =>
    entries.flatMap((entry): RowModalCell[] => {
      if (entry.kind !== 'field') return [];
      const { field, width, affix = null, settings } = entry;
      const token = fieldTokenOf(field.id);
      return [
        {
          field,
          width,
          affix,
          required: settings?.required === true,
          flagged: flagged.includes(token),
          readonly: !editsEntry(fieldAccess, token),
          editableOptions: optionAccess?.[field.id] ?? null,
        },
      ];
    });
  const body = layout.findIndex(({ kind }) => kind === 'body');
  const split = body < 0 ? layout.length : body;
  return { above: cells(layout.slice(0, split)), below: cells(layout.slice(split)) };
}

const cardOf = (entry: FieldLayoutToken, width: FieldWidth): FieldLayoutEntry => ({
  entry,
  width,
  hidden: false,
});

const enabledById = (table: Pick<CustomTable, 'fields'>): Enabled =>
  new Map(enabledFields(table).map((field) => [field.id, field]));

function titleFirst(cards: FieldLayoutEntry[], moves: (card: FieldLayoutEntry) => boolean) {
  const isMoved = (card: FieldLayoutEntry) => card.entry === 'title' && moves(card);
  return [...cards.filter(isMoved), ...cards.filter((card) => !isMoved(card))];
}

function nameIn(layout: Layout, kind: 'title' | 'body', builtin: BuiltinField): string {
  const entry = layout.find((each) => each.kind === kind);
  return builtinNameOf(builtin, entry && 'name' in entry ? entry.name : null);
}
