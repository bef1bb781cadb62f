/** The address of the list of tables in the settings. */
export const TABLE_LIST_ADDRESS = '/settings/api/tables';
