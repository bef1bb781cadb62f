/*
 * Builds the reply for one row from the point of view of one reader. The rights that come from the
 * reader and the view decide which fields, title and body are included, and the same rights are
 * then turned into a map of what may be edited. Fields that are hidden are left out, while a
 * hidden title or body is sent as null.
 */
import type { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { editsEntry, seesEntry, type FieldAccessMap } from '@velmora/core/custom-table/table/field-access';
import type { ReplyOf } from '../../kit/serve';
import { enabledFieldsOf, type StoredTable } from '../custom-table/stored-table';
import type { StoredView } from '../table-view/stored-view';
import type { CardRights } from '../table-view/card-rights';
import { rowBody } from './row-body';
import { fieldsSeen, type RowReader } from './row-reader';
import { isShared, rowRights } from './row-rights';
import { isPublic } from './row-sharing';
import { sentValue } from './sent-value';
import type { StoredRow } from './stored-row';
import { titleInView } from './view-title';

export type RowReply = ReplyOf<typeof rowEndpoints.read>;

export interface RowAnswerOptions {
  /** The view that the row is seen through. */
  view?: StoredView | null;
  /**
   * If false, `content` is null even for a reader who may see the body.
   */
  withContent?: boolean;
}

/** A row as the site sends it to one reader, without the fields that they may not see. */
export function rowAnswer(
  reader: RowReader,
  row: StoredRow,
  { view = null, withContent = true }: RowAnswerOptions = {},
): RowReply {
  const { site } = reader;
  const table = site.tables.customTables.get(row.tableId)!;
  // Two separate limits apply: these rights cover single cards, while `mayEdit` covers the row as
  // a whole.
  const rights = reader.rightsFor(row, view);
  const mayEdit = reader.may(row, 'edit');
  // Ownership is tested before the right to edit, so an owner is reported as `owner` whatever
  // `mayEdit` says.
  const isOwner = row.ownerId === reader.personId;
  // A value that is undefined gets no key at all, so clients must expect field ids to be absent.
  const values = fieldsSeen(table, rights).flatMap((field) => {
    const value = sentValue(reader, row, field);
    return value === undefined ? [] : [[field.id, value]];
  });
  const showsContent = withContent && seesEntry(rights?.fields, 'content');

  return {
    id: row.id,
    custom_table_id: row.tableId,
    title: seesEntry(rights?.fields, 'title') ? row.title : null,
    shows_title: !table.title_hidden,
    shows_body: !table.content_hidden,
    content: showsContent ? rowBody.copy(site, row.id).content : null,
    field_values: Object.fromEntries(values),
    field_access: accessTo(table, rights, mayEdit),
    option_access: rights?.options,
    can_trash: reader.may(row, 'delete'),
    can_delete_forever: reader.mayDeleteForever(row),
    pinned_at: row.pinnedAt,
    archived_at: row.archivedAt,
    created_at: row.createdAt,
    updated_at: row.updatedAt,
    permissions: rowRights.addressFor(site, reader.personId, row.id),
    inherits: row.inherits,
    is_public: isPublic(site, row),
    slug: row.slug,
    board_titles: Object.fromEntries(
      reader
        .openViews(row.tableId)
        .flatMap((each) =>
          each.kind === 'board'
            ? [[each.id, titleInView(reader, row, each, each.settings.board_title_picks) || null]]
            : [],
        ),
    ),
    owner: { name: site.tables.people.get(row.ownerId)?.name ?? null },
    my_role: isOwner ? 'owner' : mayEdit ? 'editor' : 'viewer',
    is_shared: isShared(site, row),
  };
}

/** Returns the reader's right on each card of the row. Undefined if they may change all cards. */
function accessTo(
  table: StoredTable,
  rights: CardRights | null,
  mayEdit: boolean,
): FieldAccessMap | undefined {
  // Null rights alone are not enough: a reader who may not edit the row still gets a map, in which
  // each entry is `view`.
  if (!rights && mayEdit) return undefined;
  // Title and body have fixed tokens beside those of the enabled fields. A card that is not seen
  // is missing from the map, and one is `edit` only if both the row and the card allow it.
  const tokens = ['title', 'content', ...enabledFieldsOf(table).map(({ id }) => fieldTokenOf(id))];
  return Object.fromEntries(
    tokens
      .filter((token) => seesEntry(rights?.fields, token))
      .map((token) => [token, mayEdit && editsEntry(rights?.fields, token) ? 'edit' : 'view']),
  );
}
