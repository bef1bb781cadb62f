import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import * as Y from 'yjs';

// A body as the editor's binding keeps it in Yjs: an element for each node, and one text for each run of words,
// whose formats are the marks.

const BODY_FRAGMENT = 'default';

export function bodyOfLog(log: readonly string[]): BodyDoc {
  return { type: 'doc', content: nodesOf(replayed(log).getXmlFragment(BODY_FRAGMENT)) };
}

/**
 * The update that adds blocks at the end of a logged body, and the index of the last of them. An empty last line
 * stays the last, since somebody's caret may stand in it.
 */
export function updateThatAppends(log: readonly string[], blocks: BodyNode[]) {
  const doc = replayed(log);
  const before = Y.encodeStateVector(doc);
  const fragment = doc.getXmlFragment(BODY_FRAGMENT);
  const last = nodesOf(fragment).at(-1);
  const at = fragment.length - Number(last?.type === 'paragraph' && !last.content);
  doc.transact(() => fragment.insert(at, sharedNodesOf(blocks)));
  const payload = Buffer.from(Y.encodeStateAsUpdate(doc, before)).toString('base64');
  return { payload, lastBlock: at + blocks.length - 1 };
}

export function isUpdate(payload: string): boolean {
  try {
    Y.decodeUpdate(Buffer.from(payload, 'base64'));
    return true;
  } catch {
    return false;
  }
}

function replayed(log: readonly string[]): Y.Doc {
  const doc = new Y.Doc();
  doc.transact(() => log.forEach((payload) => Y.applyUpdate(doc, Buffer.from(payload, 'base64'))));
  return doc;
}

interface Words {
  insert: string;
  attributes?: Record<string, Record<string, unknown>>;
}

function nodesOf(parent: Y.XmlFragment): BodyNode[] {
  return parent.toArray().flatMap((child): BodyNode[] => {
    if (child instanceof Y.XmlText) return (child.toDelta() as Words[]).map(textNodeOf);
    if (!(child instanceof Y.XmlElement)) return [];
    const content = nodesOf(child);
    return [
      { type: child.nodeName, ...ifAny(child.getAttributes()), ...(content.length > 0 && { content }) },
    ];
  });
}

function textNodeOf({ insert: text, attributes = {} }: Words): BodyNode {
  const marks = Object.entries(attributes).map(([type, attrs]) => ({ type, ...ifAny(attrs) }));
  return { type: 'text', ...(marks.length > 0 && { marks }), text };
}

const ifAny = (attrs: Record<string, unknown>) => Object.keys(attrs).length > 0 && { attrs };

function sharedNodesOf(nodes: BodyNode[]): (Y.XmlElement | Y.XmlText)[] {
  const shared: (Y.XmlElement | Y.XmlText)[] = [];
  let run: Words[] = [];
  for (const [at, { type, text, marks = [], attrs = {}, content = [] }] of nodes.entries()) {
    if (text === undefined) {
      const element = new Y.XmlElement(type);
      // Yjs accepts any JSON value here, although its TypeScript types only allow strings.
      for (const [name, value] of Object.entries(attrs)) element.setAttribute(name, value as string);
      element.insert(0, sharedNodesOf(content));
      shared.push(element);
      continue;
    }
    run.push({
      insert: text,
      attributes: Object.fromEntries(marks.map((mark) => [mark.type, mark.attrs ?? {}])),
    });
    if (nodes[at + 1]?.text !== undefined) continue;
    const words = new Y.XmlText();
    words.applyDelta(run);
    shared.push(words);
    run = [];
  }
  return shared;
}
