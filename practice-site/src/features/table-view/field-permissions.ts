/*
 * Describes who holds rights on the cards and choices of one view, in the order in which the cards
 * are laid out. The stored Grant Lists pass through `described` before they are sent, and the
 * rights of the view's kind supply the addresses and the answer to whether the person may manage
 * them.
 */
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { fieldLayoutCards } from '@velmora/core/custom-table/field-layout/row-layout';
import { fieldTypeTraits } from '@velmora/core/custom-table/field/field-type-traits';
import { builtinNameOf } from '@velmora/core/custom-table/table/builtin-names';
import type { SentGrant } from '@velmora/core/permission/permission-answer';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import type { fieldPermissionsEndpoint } from '@velmora/core/table-view/field-permissions';
import type { ReplyOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { EDIT, VIEW } from '../../shared/permission/permission-kind';
import { enabledFieldsOf } from '../custom-table/stored-table';
import type { StoredView } from './stored-view';
import { VIEW_RIGHTS } from './view-rights';

/** Returns the cards of the view and their choices, each with its own Grant List, or with null if it has none. */
export function fieldPermissionsOf(
  site: Site,
  personId: string,
  view: StoredView,
): ReplyOf<typeof fieldPermissionsEndpoint> {
  const rights = VIEW_RIGHTS[view.kind];
  const table = site.tables.customTables.get(view.tableId)!;
  const described = (list: SentGrant[]) => rights.lists.described(site, list, table.projectId);
  // An empty list must not become null: null means that the card follows the view, while an empty
  // list gives the card to nobody, as `cardRightsOf` reads it.
  const listOf = (list: SentGrant[] | undefined) => (list ? described(list) : null);
  const address = rights.addressFor(site, personId, view.id);

  // Both flags are overridden because the entries below contain the title and the content even
  // when the table hides them.
  const layout = fieldLayoutCards(
    { ...table, title_hidden: false, content_hidden: false },
    view.field_layout,
  ).map(({ entry }) => entry as string);
  // A card outside the layout goes to the end: with three cards laid out, at 0 to 2, it gets 3.
  // Sorting is stable, so several such cards keep their order.
  const placeOf = ({ token }: { token: string }) =>
    layout.includes(token) ? layout.indexOf(token) : layout.length;

  // A choice needs only one word, since `cardRightsOf` asks merely whether the person holds any.
  return {
    entries: [
      ...(['title', 'content'] as const).map((token) => ({
        token,
        name: builtinNameOf(token, table[`${token}_label`]),
        list: listOf(view.fieldGrants[token]),
      })),
      ...enabledFieldsOf(table).map((field) => ({
        token: fieldTokenOf(field.id),
        name: field.name,
        is_system: !fieldTypeTraits(field.type).takesWrites,
        list: listOf(view.fieldGrants[fieldTokenOf(field.id)]),
        ...(field.options && {
          options: field.options.map(({ id, name }) => ({
            id,
            name,
            color: field.option_colors?.[id],
            list: listOf(view.optionGrants[field.id]?.[id]),
          })),
        }),
      })),
    ].sort((one, other) => placeOf(one) - placeOf(other)),
    may_manage: rights.may(site, personId, view.id, 'manage'),
    words: [EDIT, VIEW],
    option_words: [EDIT],
    view_rows: described(rights.lists.get(site, view.id)),
    people: `${address}/people`,
    candidates: `${address}/candidates/${table.projectId ?? PRIVATE_PLACE}`,
  };
}
