import { holdsSameData } from '../value/holds-same-data';
import type { BodyDoc } from './body-doc';

/**
 * Compares two bodies. The order of keys is ignored, because the site may store them in another order than the editor.
 */
export const sameBody = (first: BodyDoc, second: BodyDoc) => holdsSameData(first, second);
