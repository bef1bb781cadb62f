import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { fieldTypeTraits } from '@velmora/core/custom-table/field/field-type-traits';
import type { FieldAccessMap, OptionAccess } from '@velmora/core/custom-table/table/field-access';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import type { SentGrant } from '@velmora/core/permission/permission-answer';
import type { Site } from '../../kit/site';
import { reaches } from '../../shared/permission/grantees';
import { enabledFieldsOf } from '../custom-table/stored-table';
import type { StoredView } from './stored-view';

/** The reader's rights on the cards of a view, and on the choices of its 選項 fields. */
export interface CardRights {
  fields: FieldAccessMap;
  /** For a field without an entry, the reader sees every choice. */
  options: OptionAccess;
}

/**
 * A card without a Grant List of its own has the rights of the view: everybody who may open the view may also change
 * the card, if they may change the row. If the card has a list, it applies to everybody, even to the owner of the view.
 */
export function cardRightsOf(site: Site, personId: string, view: StoredView): CardRights {
  const table = site.tables.customTables.get(view.tableId)!;
  const place = { ownerId: view.ownerId, projectId: table.projectId };
  const asker = { kind: MEMBER_KIND, id: personId } as const;
  const heldIn = (list: SentGrant[]) =>
    list.flatMap((row) => (reaches(site, row, asker, place) ? row.words : []));

  const rights: CardRights = { fields: {}, options: {} };
  const addCard = (token: string, strongest: 'edit' | 'view') => {
    const list = view.fieldGrants[token];
    const held = list ? heldIn(list) : [strongest];
    if (held.length > 0) rights.fields[token] = held.includes('edit') ? strongest : 'view';
  };

  addCard('title', 'edit');
  addCard('content', 'edit');
  for (const field of enabledFieldsOf(table)) {
    addCard(fieldTokenOf(field.id), fieldTypeTraits(field.type).takesWrites ? 'edit' : 'view');
    const lists = view.optionGrants[field.id];
    if (!lists || !field.options) continue;
    rights.options[field.id] = field.options.flatMap(({ id }) =>
      !lists[id] || heldIn(lists[id]).length > 0 ? id : [],
    );
  }
  return rights;
}
