import { column, Schema, Table } from '@powersync/common';

const { text, integer } = column;
const localOnly = true;

/** The tables for documents: the synced ones, and those that only exist on this device. */
export const DocumentSchema = new Schema({
  document_pages: new Table({
    parent_id: text,
    root_id: text,
    share_root_id: text,
    inherits: integer,
    title: text,
    slug: text,
    position: integer,
    user_id: text,
    owner_id: text,
    project_id: text,
    public_at: text,
    settings: text,
    archived_at: text,
    created_at: text,
    updated_at: text,
    deleted_at: text,
  }),
  document_page_favorites: new Table({ page_id: text, user_id: text }),
  /**
   * Has at most one row: which pages the person may open and with which permission, and for whom the site sent it.
   */
  page_reach: new Table({ user_id: text, answer: text }, { localOnly }),
  shareable_updates: new Table(
    { shareable_type: text, shareable_id: text, payload: text },
    { indexes: { shareable: ['shareable_id'] } },
  ),
  page_cached_copies: new Table({ content: text, body_written_at: text }),
  /** The id is that of the page. */
  kept_offline_marks: new Table({ page_id: text, marked_at: text }, { localOnly }),
  recent_pages: new Table({ page_id: text, opened_at: text }, { localOnly }),
});
