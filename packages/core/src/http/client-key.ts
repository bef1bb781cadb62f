import * as v from 'valibot';

/**
 * The same for every try to make one row, so that a row whose response was lost is not made again. The site stores what
 * the latest try carries.
 */
export const clientKeyEntry = { client_key: v.string() };
