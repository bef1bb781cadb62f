/** The settings' list of the tables that a person reaches. */
export const TABLE_LIST_ADDRESS = '/settings/api/tables';
