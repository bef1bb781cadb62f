import * as v from 'valibot';

/**
 * Send the same key with each try to create a row, so that it is not created twice if a response was lost. The site
 * stores the values of the last try.
 */
export const clientKeyEntry = { client_key: v.string() };
