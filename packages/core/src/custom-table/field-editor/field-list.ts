import type { CustomTableField } from '../field/custom-table-field';
import { fieldLabelOf } from '../../table-view/picks/pickable-fields';
import type { BuiltinField } from '../table/builtin-names';
import type { CustomTable, UnseenViewPicks, ViewPick } from '../table/custom-table';
import type { SentField, TablePart } from '../table/table-endpoints';
import { contentPlace } from './card-order';
import { draftFromField, isDraftChanged, type FieldDraft } from './field-draft';
import { holdsMany, isDraftIncomplete } from './field-type-changes';
import { formulaSettingsAsSent } from './formula-settings';
import { withOptionAdded } from './option-list';
import { rollupPicksAsSent } from './rollup-settings';

export type OfBuiltins<Value> = Readonly<Record<BuiltinField, Value>>;

/** What a field editor is given when it opens. */
export interface FieldListInput {
  drafts: readonly FieldDraft[];
  savedFields: readonly CustomTableField[];
  fieldsAboveContent: number;
  builtinHidden: OfBuiltins<boolean>;
  /** Empty if the field has its default name. */
  builtinLabels: OfBuiltins<string>;
  picks: readonly ViewPick[];
  unseenPicks: readonly UnseenViewPicks[];
}

/** What the editor was given. It is kept to see what has changed since. */
export interface OriginalFields extends Omit<FieldListInput, 'drafts' | 'savedFields'> {
  savedFields: ReadonlyMap<number, CustomTableField>;
  /** By client key, in the order of the fields. */
  drafts: ReadonlyMap<string, FieldDraft>;
}

/**
 * The fields of a table that are being edited. They are identified by client keys, because a new field has no id yet.
 */
export interface FieldList {
  loaded: boolean;
  drafts: Readonly<Record<string, FieldDraft>>;
  /** The client keys in the order of the fields. */
  order: readonly string[];
  fieldsAboveContent: number;
  builtinHidden: OfBuiltins<boolean>;
  /** The names of 標題 and 內容 as they were typed. */
  builtinLabels: OfBuiltins<string>;
  /** Whether each card is expanded, by card key. */
  open: Readonly<Record<string, boolean>>;
  /** The text in the box that adds an option, by client key. */
  optionDrafts: Readonly<Record<string, string>>;
  /**
   * The client keys of the fields whose formula the site has not accepted yet. The list cannot be saved while there are
   * any.
   */
  heldForFormula: readonly string[];
  original: OriginalFields;
}

const BUILTINS_SHOWN = {
  builtinHidden: { title: false, content: false },
  builtinLabels: { title: '', content: '' },
};

export const savedTableInput = (table: CustomTable): FieldListInput => ({
  drafts: table.fields.map(draftFromField),
  savedFields: table.fields,
  fieldsAboveContent: table.fields_above_content ?? table.fields.length,
  builtinHidden: { title: table.title_hidden, content: table.content_hidden },
  builtinLabels: { title: table.title_label ?? '', content: table.content_label ?? '' },
  picks: table.view_picks,
  unseenPicks: table.unseen_view_picks,
});

/** A new table may start with one field that its kind of view needs. */
export const newTableInput = (seed: FieldDraft | null): FieldListInput => ({
  drafts: seed ? [seed] : [],
  savedFields: [],
  fieldsAboveContent: seed ? 1 : 0,
  ...BUILTINS_SHOWN,
  picks: [],
  unseenPicks: [],
});

export const NOTHING_OPENED: FieldList = {
  ...fieldListFrom(newTableInput(null), () => ''),
  loaded: false,
};

/** `mint` returns a new client key. */
export function fieldListFrom(input: FieldListInput, mint: () => string): FieldList {
  const { drafts, savedFields, builtinHidden, builtinLabels, picks, unseenPicks } = input;
  const fieldsAboveContent = contentPlace(drafts.length, input.fieldsAboveContent);
  const cards = drafts.map((draft) => [mint(), draft] as const);
  return {
    loaded: true,
    drafts: Object.fromEntries(cards),
    order: cards.map(([key]) => key),
    fieldsAboveContent,
    builtinHidden,
    builtinLabels,
    open: Object.fromEntries(cards.flatMap(([key, { id }]) => (id === undefined ? [[key, true]] : []))),
    optionDrafts: {},
    heldForFormula: [],
    original: {
      savedFields: new Map(savedFields.map((field) => [field.id, field])),
      drafts: new Map(cards),
      fieldsAboveContent,
      builtinHidden,
      builtinLabels,
      picks,
      unseenPicks,
    },
  };
}

export const fieldDrafts = ({ order, drafts }: Pick<FieldList, 'order' | 'drafts'>): FieldDraft[] =>
  order.flatMap((key) => drafts[key] ?? []);

export const addsFields = ({ order, drafts }: Pick<FieldList, 'order' | 'drafts'>): boolean =>
  order.some((key) => drafts[key]!.id === undefined);

export const savedFieldOf = (
  { drafts, original }: Pick<FieldList, 'drafts' | 'original'>,
  key: string,
): CustomTableField | null => original.savedFields.get(drafts[key]?.id ?? -1) ?? null;

const withTrimmedName = (draft: FieldDraft): FieldDraft => ({ ...draft, name: draft.name.trim() });

/** Null if the field has its default name. */
const builtinLabelAsSent = (label: string): string | null => label.trim() || null;

export const canRestoreBuiltin = (
  { builtinHidden, builtinLabels, original }: FieldList,
  builtin: BuiltinField,
): boolean =>
  builtinHidden[builtin] !== original.builtinHidden[builtin] ||
  builtinLabelAsSent(builtinLabels[builtin]) !== builtinLabelAsSent(original.builtinLabels[builtin]);

/** The client keys of the fields with an option that was typed but not added yet. Saving adds it. */
export const cardsWithTypedOption = ({ drafts, optionDrafts }: FieldList): string[] =>
  Object.entries(optionDrafts).flatMap(([key, text]) => {
    const draft = drafts[key];
    return draft?.type === 'select' && withOptionAdded(draft, text) ? key : [];
  });

/** Names the field whose formula prevents saving, if its card is collapsed. An expanded card shows the error itself. */
export function heldFormulaLine({ heldForFormula, open, drafts }: FieldList): string | null {
  const key = heldForFormula.find((each) => !open[each]);
  return key === undefined ? null : `「${fieldLabelOf(drafts[key])}」的公式還沒有通過檢查，展開它就能修改。`;
}

/** A change that was undone counts as no change. */
export function fieldListIsChanged(list: FieldList): boolean {
  const { order, drafts, fieldsAboveContent, original } = list;
  const originalOrder = [...original.drafts.keys()];
  return (
    cardsWithTypedOption(list).length > 0 ||
    order.length !== originalOrder.length ||
    order.some((key, at) => key !== originalOrder[at]) ||
    order.some((key) =>
      isDraftChanged(withTrimmedName(drafts[key]!), withTrimmedName(original.drafts.get(key)!)),
    ) ||
    fieldsAboveContent !== original.fieldsAboveContent ||
    canRestoreBuiltin(list, 'title') ||
    canRestoreBuiltin(list, 'content')
  );
}

/**
 * Whether a name or a required setting is missing, or a formula is not accepted yet, so that the list cannot be saved.
 */
export const fieldListIsIncomplete = (list: FieldList): boolean =>
  list.heldForFormula.length > 0 ||
  list.order.some((key) => {
    const draft = list.drafts[key]!;
    return !draft.name.trim() || isDraftIncomplete(draft, savedFieldOf(list, key));
  });

/** The part of the save request for the fields, always with all of them. */
export const fieldListPiece = ({
  order,
  drafts,
  fieldsAboveContent,
  builtinHidden,
  builtinLabels,
}: FieldList): TablePart => ({
  fields: order.map((key, place) => sentField(drafts[key]!, order, place)),
  fields_above_content: fieldsAboveContent,
  title_hidden: builtinHidden.title,
  content_hidden: builtinHidden.content,
  title_label: builtinLabelAsSent(builtinLabels.title),
  content_label: builtinLabelAsSent(builtinLabels.content),
});

const sentField = (draft: FieldDraft, order: readonly string[], place: number): SentField => ({
  ...rollupPicksAsSent(formulaSettingsAsSent(withTrimmedName(draft)) as FieldDraft, order),
  is_multiple: holdsMany(draft),
  sort_order: place,
});
