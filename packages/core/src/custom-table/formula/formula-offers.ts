import type { FieldDraft } from '../field-editor/field-draft';
import type { FieldCards } from '../field-editor/rollup-settings';
import { fieldTypeName } from '../field/field-type-names';
import { BUILTIN_WORDS } from '../table/builtin-names';
import type { TableCatalog } from '../table/table-catalog';
import type { FormulaFunctionGroup, FormulaFunctions } from './formula-endpoints';
import { linkedPropOf, propOf } from './formula-text';

/** A field that can be used in a formula. */
export interface FieldOffer {
  key: string;
  name: string;
  typeWords: string;
  /** Only set for a 關聯 field of the formula's own table. */
  relation: FieldDraft | null;
}

const TITLE_OFFER: FieldOffer = {
  key: 'title',
  name: BUILTIN_WORDS.title,
  typeWords: fieldTypeName('string'),
  relation: null,
};

const isOffered = ({ name, is_hidden: isHidden }: Pick<FieldDraft, 'name' | 'is_hidden'>) =>
  !isHidden && name.trim() !== '';

/** The fields of the formula's own table, with their unsaved changes. */
export const fieldOffers = ({ order, drafts }: FieldCards, ownKey: string): FieldOffer[] => [
  TITLE_OFFER,
  ...order.flatMap((key) => {
    const draft = drafts[key];
    if (!draft || key === ownKey || !isOffered(draft)) return [];
    return {
      key: `field-${key}`,
      name: draft.name,
      typeWords: fieldTypeName(draft.type),
      relation: draft.type === 'relation' ? draft : null,
    };
  }),
];

/** The fields of the linked rows. Empty until the 關聯 field is saved, because the site does not know it before. */
export function linkedFieldOffers(
  relation: FieldDraft,
  catalog: Pick<TableCatalog, 'fieldsOf'>,
): FieldOffer[] {
  const fields = relation.id === undefined ? null : catalog.fieldsOf(relation.relation_table_id);
  if (!fields) return [];
  const offered = fields.filter(isOffered);
  return [
    TITLE_OFFER,
    ...offered.map(({ id, name, type }) => ({
      key: `field-${id}`,
      name,
      typeWords: fieldTypeName(type),
      relation: null,
    })),
  ];
}

/** An entry in the list of fields. */
export interface FieldItem {
  key: string;
  offer: FieldOffer;
  /** The text that a click inserts into the formula. */
  text: string;
  /** The name of the 關聯 field for a field of linked rows. Null for a field of the table itself. */
  through: string | null;
}

/** The fields that match the search. Each 關聯 field is followed by the fields of its linked rows. */
export const fieldItems = (
  offers: readonly FieldOffer[],
  linkedOf: (relation: FieldDraft) => readonly FieldOffer[],
  search: string,
): FieldItem[] =>
  offers.flatMap((offer) => {
    const matches = isFound(offer.name, search);
    const linked = offer.relation ? linkedOf(offer.relation) : [];
    const shown = matches ? linked : linked.filter(({ name }) => isFound(name, search));
    if (!matches && shown.length === 0) return [];
    return [
      { key: offer.key, offer, text: propOf(offer.name), through: null },
      ...shown.map((field) => ({
        key: `${offer.key}/${field.key}`,
        offer: field,
        text: linkedPropOf(offer.name, field.name),
        through: offer.name,
      })),
    ];
  });

export const functionGroups = (
  { groups, extra_groups: extra }: FormulaFunctions,
  search: string,
): FormulaFunctionGroup[] =>
  [...groups, ...(extra ?? [])].flatMap((group) => {
    const functions = group.functions.filter(({ name }) => isFound(name, search));
    return functions.length > 0 ? { ...group, functions } : [];
  });

/** Input methods may write full-width letters, which count as normal ones. */
const folded = (text: string) => text.normalize('NFKC').toLowerCase();

const isFound = (name: string, search: string) => folded(name).includes(folded(search.trim()));

export const startsWithTyped = (name: string, typed: string): boolean =>
  folded(name).startsWith(folded(typed));
