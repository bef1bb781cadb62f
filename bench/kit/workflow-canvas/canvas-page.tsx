/*
 * Mounts the workflow canvas in a browser page with made-up graphs and offers timed-looking user
 * actions on it: opening, zooming, dragging a card and panning. One editor store, one run list and
 * one React root are made at load and shared by all later calls. Opening a graph puts it into the
 * editor's graph store and renders the canvas from there, after which the actions find their
 * targets in the DOM. So a graph has to be open before any zoom or drag.
 */
import '@velmora/ui/theme.css';
import { QueryClient } from '@tanstack/react-query';
import { WorkflowCanvas } from '@velmora/app-workflow/canvas/workflow-canvas';
import { WorkflowDialogsContext } from '@velmora/app-workflow/contexts/dialogs-context';
import { WorkflowEditorContext } from '@velmora/app-workflow/contexts/editor-context';
import { WorkflowRunContext } from '@velmora/app-workflow/contexts/run-context';
import type { HttpClient } from '@velmora/core/http/http-client';
import { MAIN, type GraphNode, type WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { createEditorStore } from '@velmora/hooks/workflow/editor-store';
import { createRunListStore } from '@velmora/hooks/workflow/run/run-list-store';
import { createWorkflowRunParts } from '@velmora/hooks/workflow/run/run-parts';
import { createWorkflowDialogsStore } from '@velmora/hooks/workflow/workflow-dialogs-store';
import { Page } from '@velmora/test-kit/examples/field-inputs';
import { createRoot } from 'react-dom/client';
import { frames } from '../frames';

export type CanvasPage = typeof canvasPage;

const TYPE = { name: 'step', label: '步驟', icon: 'table', group: 'core', outputs: [{}] };
/**
 * Only `json` exists here, hence the cast. Paths that end in `node-types` get the one step type,
 * and other paths get `data: null`, so nothing goes over a network.
 */
const http = {
  json: async (path: string) => ({ data: path.endsWith('node-types') ? [TYPE] : null }),
} as unknown as HttpClient;
const editor = createEditorStore({ http, onWorkflow() {} });
const runList = createRunListStore();
const run = {
  runList,
  ...createWorkflowRunParts({
    http,
    queryClient: new QueryClient(),
    editor,
    socket: null,
    runList,
  }),
};
const ignore = () => {};
const dialogs = {
  store: createWorkflowDialogsStore(),
  viewVersion: ignore,
  restored: ignore,
  permissionsSaved: ignore,
};

/** Cards in uneven rows. Each is connected to the next one, and some also to a card farther ahead or behind. */
function graphOf(count: number): WorkflowGraph {
  // Up to 100 cards stand in 5 columns, and larger graphs in 20. So 100 cards fill 20 rows, while
  // 101 cards take only 6.
  const columns = count > 100 ? 20 : 5;
  const nameAt = (at: number) => `節點 ${at}`;
  const nodes = Array.from({ length: count }, (_, at): GraphNode => {
    const [column, row] = [at % columns, Math.floor(at / columns)];
    // The remainders shift cards by 0, 16 or 32 pixels. With 5 columns, card 4 is in column 4 and
    // row 0, at x = 4 * 256 + 16 = 1040 and y = 0 + 32 = 32.
    const position = [column * 256 + 16 * ((at * 7) % 3), row * 224 + 16 * ((at * 5) % 3)] as const;
    return { id: `${at}`, name: nameAt(at), type: TYPE.name, position };
  });
  // Unused ends are -1 and drop out in the filter, as do those past the last card. With 100 cards
  // in 5 columns, card 21 leads to 22, 29 and 18, since 21 is divisible by 7 and leaves 8 when
  // divided by 13.
  const endsOf = (at: number) =>
    [at + 1, at % 7 === 0 ? at + columns + 3 : -1, at % 13 === 8 ? at - 3 : -1]
      .filter((to) => to >= 0 && to < count)
      .map((to) => ({ node: nameAt(to), type: MAIN, index: 0 }));
  // Connections are keyed by the node's name, not its id, so the names must stay unique. The index
  // in each name sees to that.
  return {
    nodes,
    connections: Object.fromEntries(nodes.map(({ name }, at) => [name, { [MAIN]: [endsOf(at)] }])),
  };
}

const root = createRoot(document.getElementById('canvas')!);
/** The card nearest to the middle of the window. Dragging one at the edge would also move the canvas. */
function cardInMiddle(): Element {
  // Measures from the card's top left corner, not from its centre.
  const distance = (card: Element) => {
    const { left, top } = card.getBoundingClientRect();
    return Math.hypot(left - innerWidth / 2, top - innerHeight / 2);
  };
  const cards = [...document.querySelectorAll('.react-flow__node')];
  return cards.reduce((best, card) => (distance(card) < distance(best) ? card : best));
}

const send = (target: EventTarget, type: string, x: number, y: number) =>
  target.dispatchEvent(
    new MouseEvent(type, { bubbles: true, cancelable: true, view: window, clientX: x, clientY: y }),
  );

/** Presses the mouse on the element, and moves it away and back, by one line of the grid at a time. */
async function drag(element: Element, count: number) {
  const { left, top, width, height } = element.getBoundingClientRect();
  const [x, y] = [left + width / 2, top + height / 2];
  send(element, 'mousedown', x, y);
  for (let at = 1; at <= count; at++) {
    // The distance grows to the halfway point and then shrinks to zero. For a count of 10 it goes
    // 16, 32, 48, 64, 80, 64 and so on down to 0, with half of that vertically.
    const way = 16 * Math.min(at, count - at);
    send(window, 'mousemove', x + way, y + way / 2);
    await frames(1);
  }
  // The release is at the starting point, so a drag has no net movement and can be repeated from
  // the same layout.
  send(window, 'mouseup', x, y);
  await frames(1);
}

const canvasPage = {
  async open(count: number) {
    await editor.getState().nodeTypesRead();
    editor.getState().graph.getState().setGraph(graphOf(count), `${count}`);
    root.render(
      <Page>
        <WorkflowEditorContext value={editor}>
          <WorkflowRunContext value={run}>
            <WorkflowDialogsContext value={dialogs}>
              <WorkflowCanvas
                graph={editor.getState().graph}
                canEdit
                onOpenNode={ignore}
                runPanelOn={false}
                onToggleRunPanel={ignore}
              />
            </WorkflowDialogsContext>
          </WorkflowRunContext>
        </WorkflowEditorContext>
      </Page>,
    );
    await frames(30);
  },
  /** Leaves the workflow and opens it again. */
  async reopen(count: number) {
    // Rendering null unmounts the whole tree. Without it, `open` would update the mounted canvas
    // instead of building a new one.
    root.render(null);
    await frames(2);
    await canvasPage.open(count);
  },
  /** Zooms from all cards in view to about their own size. */
  async zoomIn() {
    const zoom = () =>
      new DOMMatrix(getComputedStyle(document.querySelector('.react-flow__viewport')!).transform).a;
    // The scale is read from the computed transform, where `a` is the horizontal factor. It is
    // read again after each click, so the number of clicks depends on how far out the view began.
    while (zoom() < 0.95) {
      document.querySelector<HTMLElement>('[aria-label="放大"]')!.click();
      await frames(2);
    }
  },
  dragCard: (count: number) => drag(cardInMiddle(), count),
  // The event is dispatched on the pane itself, so a card lying over its middle does not catch the
  // press.
  pan: (count: number) => drag(document.querySelector('.react-flow__pane')!, count),
};
Object.assign(globalThis, { canvasPage });
