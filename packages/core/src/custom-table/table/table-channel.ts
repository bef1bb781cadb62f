/** The private channel on which everybody who reaches a table hears of it. */
export const tableChannelName = (tableId: string): string => `custom-data.table.${tableId}`;

/** Its events, as a window listens for them. */
export const TABLE_CHANNEL_EVENTS = {
  /** `succeeded` tells how the import ended. */
  onImportFinished: '.import.finished',
  /** `id` names the Bulk Change, which may have failed. */
  onBulkChangeFinished: '.bulk-change.finished',
  /** Somebody saved a Grant List of the table or of one of its views. */
  onPermissionsChanged: '.permissions.changed',
} as const;
