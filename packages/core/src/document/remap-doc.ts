import { isRecord } from '../value/is-record';
import type { BodyDoc } from './body-doc';
import type { DuplicateRemap } from './duplicate-remap';

/**
 * The body of a new copy still refers to the pages and files of the original. This replaces the references in page
 * links, pictures and file blocks. The address of a normal link in a text is not changed.
 */
export function remapDoc<Json extends BodyDoc | undefined>(
  json: Json,
  { pages = {}, media = {} }: Partial<DuplicateRemap>,
): { json: Json; changed: boolean } {
  let changed = false;

  function repoint(attrs: Record<string, unknown>, name: string, map: Record<string, string>): void {
    const value = attrs[name];
    if (typeof value !== 'string' || !Object.hasOwn(map, value)) return;
    attrs[name] = map[value];
    changed = true;
  }

  function walk(node: unknown): unknown {
    if (!isRecord(node)) return node;
    const copy = { ...node };
    if (isRecord(node.attrs)) {
      const attrs = (copy.attrs = { ...node.attrs });
      if (node.type === 'pageLink') repoint(attrs, 'pageId', pages);
      repoint(attrs, 'src', media);
      repoint(attrs, 'href', media);
    }
    if (Array.isArray(node.content)) copy.content = node.content.map(walk);
    return copy;
  }

  const remapped = walk(json) as Json;
  return { json: remapped, changed };
}
