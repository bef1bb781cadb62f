import * as v from 'valibot';

/** The same for every try to make one row, so that a row whose response was lost is not made again. */
export const clientKeyEntry = { client_key: v.optional(v.string()) };
