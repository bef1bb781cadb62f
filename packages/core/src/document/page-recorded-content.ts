import { isRecord } from '../value/is-record';
import { isJsonNode, type BodyDoc } from './body-doc';

/** The content of a page in a history record. `content` is null if nothing was ever written on the page. */
export interface PageRecordedContent {
  title: string;
  content: BodyDoc | null;
}

export const isPageRecordedContent = (value: unknown): value is PageRecordedContent =>
  isRecord(value) && typeof value.title === 'string' && (value.content === null || isJsonNode(value.content));
