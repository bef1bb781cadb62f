import { isRecord } from '../value/is-record';
import { isJsonNode, type BodyDoc } from './body-doc';

/** What a page's History Record holds. A page that was never written in has no body. */
export interface PageRecordedContent {
  title: string;
  content: BodyDoc | null;
}

export const isPageRecordedContent = (value: unknown): value is PageRecordedContent =>
  isRecord(value) && typeof value.title === 'string' && (value.content === null || isJsonNode(value.content));
