import type { DraftRow } from './custom-data-row';

/** A new row. It is sent to the site with its first edit. */
export const makeDraftRow = (tableId: string, owner: { id: string; name: string | null }): DraftRow => ({
  id: null,
  custom_table_id: tableId,
  title: null,
  shows_title: true,
  shows_body: true,
  content: null,
  field_values: {},
  read_only: false,
  can_trash: false,
  can_delete_forever: false,
  pinned_at: null,
  archived_at: null,
  created_at: null,
  updated_at: null,
  permissions: null,
  inherits: true,
  is_public: false,
  slug: null,
  owner: { name: owner.name },
  my_role: 'owner',
});
