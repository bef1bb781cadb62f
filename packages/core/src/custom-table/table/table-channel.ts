/** The private channel of a table, for everybody who may open it. */
export const tableChannelName = (tableId: string): string => `custom-data.table.${tableId}`;

/** The names of its events. */
export const TABLE_CHANNEL_EVENTS = {
  /** `succeeded` tells whether the import succeeded. */
  onImportFinished: '.import.finished',
  /** `id` is that of the bulk change, which may also have failed. */
  onBulkChangeFinished: '.bulk-change.finished',
  /** The permissions of the table or of one of its views were changed. */
  onPermissionsChanged: '.permissions.changed',
} as const;
