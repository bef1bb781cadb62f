/**
 * The first choice of every select of model keys: pay with the site's points. It has a value of its own because a
 * select reads the empty text as "nothing picked". It is never sent: outside the select it means "no key".
 */
export const POINTS_PICK = 'points';

export const POINTS_PICK_LABEL = 'Velmora 點數';
