import type { FieldDraft } from '../field-editor/field-draft';
import type { FieldCards } from '../field-editor/rollup-settings';
import { fieldTypeName } from '../field/field-type-names';
import { BUILTIN_WORDS } from '../table/builtin-names';
import type { TableCatalog } from '../table/table-catalog';
import type { FormulaFunctionGroup, FormulaFunctions } from './formula-endpoints';
import { linkedPropOf, propOf } from './formula-text';

/** A field that a formula may read. */
export interface FieldOffer {
  key: string;
  name: string;
  typeWords: string;
  /** Set for a 關聯 field of the formula's own table. */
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

/** The fields of the formula's own table, as the editor holds them now. */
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

/** The fields of the rows that a 關聯 field links to. The site knows none before that field is saved. */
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

/** A line of the list of fields. */
export interface FieldItem {
  key: string;
  offer: FieldOffer;
  /** What a press writes. */
  text: string;
  /** The 關聯 field that leads to it. Null for a field of the table itself. */
  through: string | null;
}

/** The offers that match the search, each 關聯 field with the fields that it leads to. */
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

/** Full-width letters, as an input method writes them, count as their plain ones. */
const folded = (text: string) => text.normalize('NFKC').toLowerCase();

const isFound = (name: string, search: string) => folded(name).includes(folded(search.trim()));

export const startsWithTyped = (name: string, typed: string): boolean =>
  folded(name).startsWith(folded(typed));
