import { isRecord } from '../value/is-record';

/**
 * The body of a page, a table row or a record in the version history, as the JSON of the editor. Its root has the type
 * `doc`.
 */
export type BodyDoc = BodyNode;

export type BodyNode = {
  type: string;
  attrs?: Record<string, unknown>;
  content?: BodyNode[];
  marks?: BodyMark[];
  text?: string;
};

export type BodyMark = { type: string; attrs?: Record<string, unknown> };

/** Whether a value looks like a node or a mark. Only its type is checked, not its content. */
export function isJsonNode(value: unknown): value is BodyNode {
  return isRecord(value) && typeof value.type === 'string';
}
