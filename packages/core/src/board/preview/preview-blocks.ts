import type { BodyDoc } from '../../document/body-doc';
import { isRecord } from '../../value/is-record';

/** One block in the preview of a row's body. Its text is plain, and nothing in it can be clicked. */
export type PreviewBlock =
  | { kind: 'paragraph' | 'codeBlock' | 'text'; text: string }
  | { kind: 'heading'; level: 1 | 2 | 3; text: string }
  | { kind: 'bulletList' | 'orderedList' | 'listItem' | 'taskList' | 'blockquote'; children: PreviewBlock[] }
  | { kind: 'taskItem'; checked: boolean; text: string }
  | ({ kind: 'image' } & PreviewPicture)
  | { kind: 'horizontalRule' }
  | { kind: 'bookmark'; label: string }
  | { kind: 'file'; name: string };

/**
 * These limits allow far more than fits on a card. A body may be megabytes long, deeply nested or of an unknown shape,
 * and a board shows many.
 */
const MOST_NODES = 1500;
const MOST_CHARACTERS = 8000;
const DEEPEST_BLOCK = 12;

interface PreviewPicture {
  src: string;
  /** In px. Absent until the picture has loaded. */
  width?: number;
  height?: number;
}

/** Returns where a card loads a picture from. Null for a picture that is not drawn. */
export type PictureSource = (src: string) => PreviewPicture | null;

export function previewBlocksOf(content: BodyDoc | null, pictureSource: PictureSource): PreviewBlock[] {
  const reader = createReader(pictureSource);
  return reader.blocksOf(content?.content, 1);
}

interface BodyReader {
  pictureSource: PictureSource;
  /** The nodes of a list, until the limit of the preview is reached. */
  nodesOf(nodes: unknown): Iterable<Node>;
  nodeText(node: Node): string;
  blocksOf(nodes: unknown, depth: number): PreviewBlock[];
}

interface Node {
  type?: unknown;
  text?: unknown;
  attrs?: unknown;
  content?: unknown;
}

function createReader(pictureSource: PictureSource): BodyReader {
  let nodesLeft = MOST_NODES;
  let charactersLeft = MOST_CHARACTERS;

  const withinLimit = (text: string) => {
    const shown = text.slice(0, charactersLeft);
    charactersLeft -= shown.length;
    return shown;
  };

  const reader: BodyReader = {
    pictureSource,

    *nodesOf(nodes) {
      if (!Array.isArray(nodes)) return;
      for (const node of nodes as unknown[]) {
        if (nodesLeft <= 0 || charactersLeft <= 0) return;
        nodesLeft--;
        if (isRecord(node)) yield node;
      }
    },

    nodeText(node) {
      if (typeof node.text === 'string') return withinLimit(node.text);
      if (node.type === 'hardBreak') return ' ';
      const texts: string[] = [];
      let holdsBlocks = false;
      for (const child of reader.nodesOf(node.content)) {
        holdsBlocks ||= Array.isArray(child.content);
        texts.push(reader.nodeText(child));
      }
      return texts.join(holdsBlocks ? ' ' : '');
    },

    blocksOf(nodes, depth) {
      const blocks: PreviewBlock[] = [];
      for (const node of reader.nodesOf(nodes)) {
        const build = (depth <= DEEPEST_BLOCK && BUILDERS.get(node.type)) || textLineOf;
        const block = build(node, reader, depth);
        if (block) blocks.push(block);
      }
      return blocks;
    },
  };
  return reader;
}

type Builder = (node: Node, reader: BodyReader, depth: number) => PreviewBlock | null;

/** For a node whose type is not in `BUILDERS`. */
const textLineOf: Builder = (node, reader) => {
  const text = reader.nodeText(node);
  return text ? { kind: 'text', text } : null;
};

const nested =
  (kind: 'bulletList' | 'orderedList' | 'listItem' | 'taskList' | 'blockquote'): Builder =>
  (node, reader, depth) => ({ kind, children: reader.blocksOf(node.content, depth + 1) });

/** The builder for each type of node. */
const BUILDERS: ReadonlyMap<unknown, Builder> = new Map<string, Builder>([
  [
    'paragraph',
    (node, reader) => {
      const text = reader.nodeText(node);
      return text.trim() ? { kind: 'paragraph', text } : null;
    },
  ],
  [
    'heading',
    (node, reader) => ({
      kind: 'heading',
      level: headingLevelOf(attribute(node, 'level')),
      text: reader.nodeText(node),
    }),
  ],
  ['bulletList', nested('bulletList')],
  ['orderedList', nested('orderedList')],
  ['listItem', nested('listItem')],
  ['taskList', nested('taskList')],
  ['blockquote', nested('blockquote')],
  [
    'taskItem',
    (node, reader) => ({
      kind: 'taskItem',
      checked: attribute(node, 'checked') === true,
      text: reader.nodeText(node),
    }),
  ],
  ['codeBlock', (node, reader) => ({ kind: 'codeBlock', text: reader.nodeText(node) })],
  [
    'image',
    (node, { pictureSource }) => {
      const kept = attribute(node, 'src');
      const picture = typeof kept === 'string' && kept ? pictureSource(kept) : null;
      return picture && { kind: 'image', ...picture };
    },
  ],
  ['horizontalRule', () => ({ kind: 'horizontalRule' })],
  [
    'bookmark',
    (node) => {
      const label = shortText(attribute(node, 'title') ?? attribute(node, 'href'));
      return label ? { kind: 'bookmark', label } : null;
    },
  ],
  [
    'fileBlock',
    (node) => {
      const name = shortText(attribute(node, 'name'));
      return name ? { kind: 'file', name } : null;
    },
  ],
]);

/** The preview has styles for three levels. */
function headingLevelOf(level: unknown): 1 | 2 | 3 {
  const read = Number(level ?? 1);
  return read === 1 || read === 2 ? read : 3;
}

const attribute = ({ attrs }: Node, name: string): unknown =>
  isRecord(attrs) && Object.hasOwn(attrs, name) ? attrs[name] : undefined;

/** For a text that is drawn on one line. */
const shortText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).slice(0, 300) : '';
