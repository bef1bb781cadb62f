/**
 * The first option of every select for model keys: pay with the site's points. A select treats an empty value as
 * "nothing picked", so this option has a value of its own. It is never sent, because everywhere else an empty value
 * means "no key".
 */
export const POINTS_PICK = 'points';

export const POINTS_PICK_LABEL = 'Velmora 點數';
