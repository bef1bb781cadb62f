/*
 * Holds either of two editors over the same stored Yjs body, and measures in the page itself how
 * long opening and typing take until the paint. The module keeps one editor at a time, with the
 * function that removes it: `open` closes the last one and sets both, and `type` works on whatever
 * `open` left. So `open` has to come first.
 */
import '@velmora/ui/theme.css';
import { Editor, getSchema, type JSONContent } from '@tiptap/core';
import { Collaboration } from '@tiptap/extension-collaboration';
import { TaskItem, TaskList } from '@tiptap/extension-list';
import { TableKit } from '@tiptap/extension-table';
import { StarterKit } from '@tiptap/starter-kit';
import { prosemirrorJSONToYDoc } from '@tiptap/y-tiptap';
import { ContentEditor } from '@velmora/app-shared/editor/content-editor';
import { editorLoader } from '@velmora/app-shared/editor/editor-loader';
import { createCollabParts } from '@velmora/editor/collab/collab-parts';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { createTestPlatform } from '@velmora/test-kit/apps/test-platform';
import { exampleAdapter } from '@velmora/test-kit/editor/example-adapter';
import { createRoot } from 'react-dom/client';
import * as Y from 'yjs';

export type EditorKind = 'bare' | 'ours';
export type EditorPage = typeof editorPage;

const BLOCKS = 2000;
const KEYS = 40;
const WORDS = '門市的第一週不排業績。你會跟著不同的夥伴站不同的位置，上午在茶席，下午在倉庫，傍晚回到櫃檯。';
const CODE =
  'const total = rows.reduce((sum, row) => sum + row.amount, 0);\nif (total > 100) notify("店長");';

/**
 * The undo of StarterKit is off because Collaboration brings its own, which works on the Yjs
 * document.
 */
const BARE = [
  StarterKit.configure({ undoRedo: false }),
  TaskList,
  TaskItem.configure({ nested: true }),
  TableKit,
];
const platform = {
  ...createTestPlatform(location.origin).platform,
  linkOpening: { open: async () => false },
};
const pane = document.getElementById('pane')!;
/**
 * Made once, when the page loads, and applied by both editors to a new document each time.
 * `longBody` reads BLOCKS, WORDS and CODE, so these have to be defined above this line.
 */
const stored = Y.encodeStateAsUpdate(prosemirrorJSONToYDoc(getSchema(BARE), longBody(), 'default'));

let editor: Editor;
/**
 * Does nothing at first, so that the first `open` needs no special case.
 */
let close = () => {};

const editorPage = {
  /** Measures the time from the stored bytes to the first paint of the body. */
  async open(kind: EditorKind): Promise<number> {
    close();
    // The editor's code is loaded, and the removal of the old editor painted, before the clock
    // starts, so neither is counted.
    await editorLoader.load();
    await painted();
    const start = performance.now();
    editor = await (kind === 'bare' ? openBare() : openOurs());
    await painted();
    return performance.now() - start;
  },

  /** The median time from a keystroke in the middle of the body to its paint. */
  async type(): Promise<number> {
    // Adds up the first 1,002 blocks, which gives the position after block 1,001. One less is
    // inside that block, at the end of its text. Its place among the twenty is 1001 % 20 = 1, so
    // it is a paragraph and not one of the special blocks.
    const middle = editor.state.doc.children
      .slice(0, BLOCKS / 2 + 2)
      .reduce((pos, node) => pos + node.nodeSize, 0);
    editor.commands.focus(middle - 1);
    const times: number[] = [];
    for (let key = 0; key < KEYS; key++) {
      await painted();
      // Each keystroke is typed at the start of a frame, so that no waiting for the next one is counted.
      await new Promise(requestAnimationFrame);
      const start = performance.now();
      document.execCommand('insertText', false, '茶');
      await afterFrame();
      times.push(performance.now() - start);
    }
    // With 40 times this is the one at index 20, the upper of the two in the middle. KEYS has to
    // be even for the index to be whole.
    return times.sort((a, b) => a - b)[KEYS / 2]!;
  },
};
Object.assign(window, { editorPage });

function openBare(): Editor {
  const body = new Y.Doc();
  Y.applyUpdate(body, stored);
  // Both editors have the same styles, so that the browser has the same page to lay out.
  const element = pane.appendChild(
    Object.assign(document.createElement('div'), { className: 'editor-root' }),
  );
  const bare = new Editor({ element, extensions: [...BARE, Collaboration.configure({ document: body })] });
  close = () => {
    bare.destroy();
    element.remove();
  };
  return bare;
}

function openOurs(): Promise<Editor> {
  const person = { id: 'lin', name: '林怡君' };
  // There is no channel and no presence, so the editor has its collaboration parts but exchanges
  // nothing with others through them.
  const { doc, carets, extensions } = createCollabParts({
    person,
    channel: null,
    presence: () => null,
    mayEdit: () => true,
  });
  // The body is applied before the editor is rendered, so it is there from the start and doesn't
  // arrive as a later change.
  Y.applyUpdate(doc, stored);
  const root = createRoot(pane);
  close = () => {
    root.unmount();
    carets?.stop();
  };
  // Resolves with the editor that `onReady` hands over, so the time of `open` includes React's
  // rendering up to then.
  return new Promise((onReady) => {
    root.render(
      <PlatformContext value={platform}>
        <ContentEditor
          editable
          docMode="collab"
          adapter={exampleAdapter}
          extraExtensions={extensions}
          onReady={onReady}
        />
      </PlatformContext>,
    );
  });
}

/**
 * A message is handled as a task of its own. When it is posted during a frame's callbacks, the
 * browser can finish that frame's layout and paint first, which a promise alone wouldn't allow.
 */
function afterFrame(): Promise<unknown> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = resolve;
    port2.postMessage(null);
  });
}

/**
 * Waits for the next frame to begin and then for its end, so changes made before the call are on
 * the screen.
 */
function painted(): Promise<unknown> {
  return new Promise(requestAnimationFrame).then(afterFrame);
}

/** Mostly paragraphs; each twenty blocks hold a heading, two lists, a quote and a block of code. */
function longBody(): JSONContent {
  const node = (type: string, ...content: JSONContent[]) => ({ type, content });
  const line = (type: string, text: string) => node(type, { type: 'text', text });
  const items = (type: string) => ['對單', '上架', '回報'].map((text) => node(type, line('paragraph', text)));
  const special: Record<number, JSONContent> = {
    0: { ...line('heading', '倉庫'), attrs: { level: 2 } },
    4: node('bulletList', ...items('listItem')),
    8: node('taskList', ...items('taskItem')),
    12: node('blockquote', line('paragraph', WORDS)),
    16: { ...line('codeBlock', CODE), attrs: { language: 'js' } },
  };
  // A block's place in its twenty decides its kind: block 28 has place 8 and is a task list, block
  // 29 has no entry and becomes a paragraph.
  return node(
    'doc',
    ...Array.from({ length: BLOCKS }, (_, at) => special[at % 20] ?? line('paragraph', WORDS)),
  );
}
