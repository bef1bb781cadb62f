import { mergedList, mergedRecord, type Merge, type Merges } from '../../form/merged-list';
import { holdsSameData } from '../../value/holds-same-data';
import { mayHaveBeenDone } from '../../http/request-failures';
import type { FieldOption } from '../field/custom-table-field';
import type { CustomTable } from '../table/custom-table';
import { BUILTIN_CARD_KEYS, cardKeysInOrder, CONTENT_CARD_KEY } from './card-order';
import type { FieldDraft } from './field-draft';
import { savedTableInput, type FieldList, type OfBuiltins } from './field-list';
import { isSameText } from '../../text/same-text';

export type FieldsOverNewest = ReturnType<typeof createFieldsOverNewest>;

/**
 * Lays the edits of a dialog over the newest fields of the table, so that a save keeps what others have changed since the
 * dialog was opened. One for each opened dialog, because it remembers which fields an earlier try has created.
 */
export function createFieldsOverNewest(tell: (words: string) => void = () => {}) {
  /** The last list that was sent, if the site may have saved it. */
  let sent: FieldList | null = null;
  /** The ids of the fields from before the first try. The others may be those of this dialog. */
  let idsBefore: readonly number[] = [];
  const madeIds = new Map<string, number>();
  /** The names of the fields that were edited here and that others have deleted. */
  let lostNames: string[] = [];

  /** The site gives the ids, so a field that was created without a response is recognised by its name and type. */
  function findMade({ order, drafts }: FieldList, { fields }: CustomTable): void {
    for (const key of order) {
      const { id, name, type } = drafts[key]!;
      if (id !== undefined || madeIds.has(key)) continue;
      const isKnown = (other: number) => idsBefore.includes(other) || [...madeIds.values()].includes(other);
      const made = fields.find(
        (field) => !isKnown(field.id) && isSameText(field.name, name) && field.type === type,
      );
      if (made) madeIds.set(key, made.id);
    }
  }

  return {
    /** Call this for each try. The fields keep their client keys. */
    over(list: FieldList, newest: CustomTable): FieldList {
      if (sent) findMade(sent, newest);
      else idsBefore = newest.fields.map(({ id }) => id);
      sent = list;
      lostNames = lostNamesOf(list, newest);
      return fieldListOver(list, newest, madeIds);
    },
    /** Whether the site has created all new fields of the list. Then it has saved the rest of the request too. */
    isSaved(list: FieldList, newest: CustomTable): boolean {
      findMade(list, newest);
      return list.order.every((key) => list.drafts[key]!.id !== undefined || madeIds.has(key));
    },
    /** Returns the outcome of the save. After a refusal, the site has created nothing. */
    async outcomeOf<Saved>(save: Promise<Saved>): Promise<Saved> {
      try {
        const saved = await save;
        if (lostNames.length > 0) tell(editsLostWords(lostNames));
        return saved;
      } catch (error) {
        if (!mayHaveBeenDone(error)) sent = null;
        throw error;
      }
    },
  };
}

const editsLostWords = (names: string[]) =>
  `${names.map((name) => `「${name}」`).join('')}已經被別人刪除，所以對它的修改沒有存起來。`;

const lostNamesOf = ({ original, order, drafts }: FieldList, { fields }: CustomTable): string[] =>
  order.flatMap((key) => {
    const [before, now] = [original.drafts.get(key), drafts[key]!];
    const isLost = before && !holdsSameData(before, now) && !fields.some(({ id }) => id === before.id);
    return isLost ? [before.name] : [];
  });

function fieldListOver(list: FieldList, table: CustomTable, madeIds: ReadonlyMap<string, number>): FieldList {
  const { original } = list;
  const newest = savedTableInput(table);
  const keyOfId = new Map([
    ...[...original.drafts].map(([key, { id }]) => [id, key] as const),
    ...[...madeIds].map(([key, id]) => [id, key] as const),
  ]);
  const newestDrafts = Object.fromEntries(
    newest.drafts.map((draft) => [keyOfId.get(draft.id) ?? `field:${draft.id}`, draft]),
  );

  const cards = mergedList(
    {
      before: [
        ...cardKeysInOrder([...original.drafts.keys()], original.fieldsAboveContent),
        ...madeIds.keys(),
      ],
      changed: cardKeysInOrder(list.order, list.fieldsAboveContent),
      newest: cardKeysInOrder(Object.keys(newestDrafts), newest.fieldsAboveContent),
    },
    String,
  );
  const order = cards.filter((key) => !Object.values(BUILTIN_CARD_KEYS).includes(key));
  const draftOver = (key: string): FieldDraft => {
    const [before, changed, now] = [original.drafts.get(key), list.drafts[key], newestDrafts[key]];
    if (!changed) return now!;
    if (!now) return changed;
    return mergedRecord({ before: before ?? now, changed: { ...changed, id: now.id! }, newest: now }, MERGES);
  };
  const drafts = Object.fromEntries(order.map((key) => [key, withMadeRelation(draftOver(key), madeIds)]));

  const builtinsOver = <Key extends 'builtinHidden' | 'builtinLabels'>(key: Key) =>
    mergedRecord<OfBuiltins<unknown>>({
      before: original[key],
      changed: list[key],
      newest: newest[key],
    }) as FieldList[Key];
  return {
    ...list,
    order,
    drafts,
    fieldsAboveContent: cards.indexOf(CONTENT_CARD_KEY) - 1,
    builtinHidden: builtinsOver('builtinHidden'),
    builtinLabels: builtinsOver('builtinLabels'),
  };
}

/** The names of the options of a field are unique, so one that others have added too is not added again. */
const mergedOptions: Merge<FieldOption[] | null> = ({ before, changed, newest }) => {
  const isSaved = ({ id }: FieldOption) => !!newest?.some((option) => option.id === id);
  const merged = mergedList({ before, changed, newest }, ({ id }) => id);
  return (
    changed &&
    merged.filter(
      (option) => isSaved(option) || !merged.some((other) => isSaved(other) && other.name === option.name),
    )
  );
};

const MERGES: Merges<FieldDraft> = {
  options: mergedOptions,
  option_colors: ({ before, changed, newest }) =>
    changed && mergedRecord({ before: before ?? {}, changed, newest: newest ?? {} }),
};

/** A 彙總 refers to a new 關聯 field by its client key. */
function withMadeRelation(draft: FieldDraft, madeIds: ReadonlyMap<string, number>): FieldDraft {
  const id = madeIds.get(draft.rollup_relation_field_key ?? '');
  return id === undefined
    ? draft
    : { ...draft, rollup_relation_field_id: id, rollup_relation_field_key: null };
}
