import { holdsSameData } from '../value/holds-same-data';
import type { BodyDoc } from './body-doc';

/** The site may store a body's keys in another order than the editor writes them. */
export const sameBody = (first: BodyDoc, second: BodyDoc) => holdsSameData(first, second);
