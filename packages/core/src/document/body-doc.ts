import { isRecord } from '../value/is-record';

/** The JSON form of a body: of a page, of a table row, or of a record in a version history. Its root is a `doc`. */
export type BodyDoc = BodyNode;

export type BodyNode = {
  type: string;
  attrs?: Record<string, unknown>;
  content?: BodyNode[];
  marks?: BodyMark[];
  text?: string;
};

export type BodyMark = { type: string; attrs?: Record<string, unknown> };

/** Whether a value is a node or a mark. Only its type is checked, and nothing inside it. */
export function isJsonNode(value: unknown): value is BodyNode {
  return isRecord(value) && typeof value.type === 'string';
}
