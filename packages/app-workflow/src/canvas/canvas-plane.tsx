/*
 * Connects the canvas of one graph to its input: it creates the stores that cards and connections
 * share, hands them down through contexts, and turns pointer, keyboard, clipboard, menu and
 * toolbar actions into graph edits. Handlers read the selection from `shown` at the moment they
 * run, then edit the graph directly or through one of the hooks. Removing the selection by key
 * happens at once, while a deletion through `askDelete` waits in `deleting` until the dialog is
 * answered. Values for the cards and connections are kept stable where possible, so that a render
 * here does not render all of them.
 */
import { dropPosition } from '@velmora/core/workflow/canvas/new-node';
import { removeNodes } from '@velmora/core/workflow/graph/graph-edits';
import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { createCanvasClipboard } from '@velmora/hooks/workflow/graph/canvas-clipboard';
import { useCanvasHistory } from '@velmora/hooks/workflow/graph/canvas-history';
import { createPinnedData } from '@velmora/hooks/workflow/graph/pinned-data';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { useTextQuestion } from '@velmora/app-shared/question/use-text-question';
import { useNodeTypes } from '@velmora/hooks/workflow/use-node-types';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useViewportStore } from '@xyflow/react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowRun } from '../contexts/run-context';
import { CanvasBlocksContext, createCanvasBlocks } from './canvas-blocks';
import { CanvasContext, ConnectionCrossingsContext, type CanvasActs } from './canvas-context';
import './canvas.css';
import { doubleClickedNode } from './double-clicked-node';
import { createConnectionCrossings } from './connections/connection-crossings';
import { GraphPlane, type GraphPlaneProps } from './graph-plane';
import { useCanvasClipboardEvents } from './keys/use-canvas-clipboard-events';
import { useCanvasKeys } from './keys/use-canvas-keys';
import { AddNodeButton } from './menu/add-node-button';
import { CanvasContextMenu } from './menu/canvas-context-menu';
import { NodeSearchModal } from './menu/node-search-modal';
import { useAddNode } from './menu/use-add-node';
import { useCanvasMenu } from './menu/use-canvas-menu';
import { useTidyUp } from './menu/use-tidy-up';
import { createFarCards, FarCardsContext } from './nodes/far-cards';
import { createShownCards, followGraph, pickCards, pickedNames } from './shown-cards';
import { CanvasToolbar } from './tool-bar/canvas-toolbar';
import { useToolbarRoom } from './tool-bar/toolbar-room';
import { useCanvasEditing } from './use-canvas-editing';
import { useCanvasFit } from './use-canvas-fit';
import { useCanvasPoints } from './use-canvas-points';
import { useShowAll } from './use-show-all';
import { useUnzoomVar } from './use-unzoom-var';
import type { WorkflowCanvasProps } from './workflow-canvas';

/**
 * Matches only the element of the card itself, so that a key or focus on something inside a card
 * is not taken for one on the card.
 */
const isCard = (target: EventTarget) => target instanceof Element && target.matches('[data-test=node-card]');

/** Turns mouse, keyboard and clipboard actions on the canvas into edits of the graph. */
export function CanvasPlane({
  graph,
  canEdit,
  onOpenNode,
  runPanelOn,
  onToggleRunPanel,
}: WorkflowCanvasProps) {
  const editor = useEditorStore();
  const { flows } = useWorkflowRun();
  const clipboardDevice = useClipboard();
  const points = useCanvasPoints();

  // While another workflow is being read, edits of this one would be lost without a question.
  const editable = useStore(editor, ({ loading }) => !loading) && canEdit;
  const nodeTypes = useNodeTypes(editor);
  const { typeOf } = editor.getState();

  // The state has no setter, so these objects last as long as the component. They also keep the
  // `graph` of the first render, so another graph needs a new mount.
  const [parts] = useState(() => ({
    shown: createShownCards(graph),
    blocks: createCanvasBlocks(),
    crossings: createConnectionCrossings(),
    farCards: createFarCards(),
    pins: createPinnedData(graph),
    clipboard: createCanvasClipboard({
      graph,
      clipboard: clipboardDevice,
      typeOf,
      typesRead: () => editor.getState().nodeTypesRead(),
    }),
  }));
  const { shown, blocks, crossings, farCards, pins, clipboard } = parts;
  /** Reports the result of a copy, cut or paste. A successful one removes the previous error. */
  const [showTrouble] = useState(() => {
    // Does nothing at first, so the first report needs no check. The variable lives in the state's
    // closure, because a function made anew at each render would not know which error is still
    // shown.
    let dismissLast = () => {};
    return (trouble: string) => {
      dismissLast();
      dismissLast = editor.getState().showError(trouble);
    };
  });
  // React uses the return value as the cleanup of the effect, which runs before another graph is
  // followed and on unmount.
  useEffect(() => followGraph(shown, graph), [shown, graph]);

  const history = useCanvasHistory(graph);
  const { past, future, undo, redo } = useStore(history);
  const showAll = useShowAll(shown);
  useCanvasFit(graph, showAll);

  // State and not a ref, because the hooks below take the element as an argument: setting it
  // causes another render, in which they get the element instead of null.
  const [element, setElement] = useState<HTMLDivElement | null>(null);
  const [bar, setBar] = useState<HTMLDivElement | null>(null);
  const room = useToolbarRoom(bar);
  // Holds the user's choice, even while the canvas is too small. At a width of 500 the minimap is
  // hidden but this stays true, so it returns once the width reaches 560 and the height suffices.
  const [minimapOn, setMinimapOn] = useState(false);
  // The minimap would cover too much of a smaller canvas.
  const offersMinimap = useViewportStore(({ width, height }) => width >= 560 && height >= 320);
  useUnzoomVar(element);

  const question = useTextQuestion();
  const { deleting, ...acts } = useCanvasEditing({ graph, editable, shown });
  const addNode = useAddNode({ graph, editable, onOpenNode });
  const tidy = useTidyUp({ graph, editable, shown });
  // A function and not a value, so that handlers kept from an earlier render still get the current
  // selection.
  const picked = () => pickedNames(shown.getState());
  const pick = (names: readonly string[]) => {
    const isWanted = new Set(names);
    // An empty list keeps the selection. Otherwise a paste that added nothing would call
    // `pickCards` with a test that no name passes.
    if (names.length > 0) pickCards(shown, (name) => isWanted.has(name));
  };
  const menu = useCanvasMenu({
    ...acts,
    graph,
    points,
    clipboard,
    pins,
    picked,
    pick,
    openAt: addNode.openAt,
    tidy,
    askForText: question.ask,
    onOpenNode,
    showError: showTrouble,
  });

  // The dependencies are the single functions, because the objects around them may be new at each
  // render and would cause a new subscription each time.
  useEffect(
    () =>
      graph.subscribe((now, before) => {
        if (now.loadCount === before.loadCount) return;
        // Menus and questions contain the name of a node. The newly opened workflow may have a node with the same name,
        // and the answer would change that one.
        for (const close of [menu.close, addNode.close, acts.cancelDelete, question.close]) close();
      }),
    [graph, menu.close, addNode.close, acts.cancelDelete, question.close],
  );

  // Removes all selected nodes in one edit, based on the graph at the time of the call. It also
  // runs after a cut, so it checks `editable` itself.
  const removePicked = () => {
    const names = picked();
    if (editable && names.length > 0) graph.getState().edit(removeNodes(graph.getState().graph, names));
  };
  /** The last position of the pointer in the window. The next paste inserts there. */
  const pointerAt = useRef<Point | null>(null);
  const paste = async (text: string) => {
    if (!editable) return;
    // There is no pointer position until the pointer has moved over the canvas, for example when
    // only the keyboard was used.
    const at = pointerAt.current ? points.at(pointerAt.current) : points.inMiddle();
    const usedPositions = graph.getState().graph.nodes.map(({ position }) => position);
    // The position is settled before the wait, so moving the pointer meanwhile does not change
    // where the nodes land.
    const { added, trouble } = await clipboard.paste(text, dropPosition(at, usedPositions));
    pick(added);
    showTrouble(trouble);
  };
  useCanvasKeys({
    undo: () => editable && undo(),
    redo: () => editable && redo(),
    selectAll: acts.selectAll,
    // Copying changes nothing in the graph, so unlike undo, redo and cut it needs no check of
    // `editable`.
    copy: () => void clipboard.copy(picked()).then(showTrouble),
    cut: () => editable && void clipboard.cut(picked()).then(showTrouble),
    remove: removePicked,
    tidy,
  });
  useCanvasClipboardEvents({
    hasPicked: () => picked().length > 0,
    textToCopy: () => clipboard.textOf(picked()),
    afterCut: removePicked,
    paste: (text) => void paste(text),
  });

  // Lets the stable functions below call the callbacks of the latest render without depending on
  // them.
  const latest = useLatest({ onOpenNode, openMenu: menu.openMenu, flows });
  // A new context value renders every component that reads it, even a memoised one such as a
  // connection. So the object is only replaced when `editable` or one of the listed functions
  // changes.
  const canvas = useMemo(
    (): CanvasActs => ({
      editable,
      onRunNode: (name) => void latest.read().flows.runOneNode(name),
      onToggleDisabled: acts.toggleDisabled,
      onAskDelete: acts.askDelete,
      onResizeNote: acts.resizeNote,
      onRemoveConnection: acts.removeConnection,
      onConnectionMenu: (event, connectionId) => latest.read().openMenu('connection', event, connectionId),
    }),
    [editable, latest, acts.toggleDisabled, acts.askDelete, acts.resizeNote, acts.removeConnection],
  );
  // Created once, so `GraphPlane` gets the same three functions at each render. They must go
  // through `latest`, or they would keep the `openMenu` of the first render.
  const [menuHandlers] = useState(
    (): Pick<GraphPlaneProps, 'onNodeMenu' | 'onConnectionMenu' | 'onPaneMenu'> => ({
      onNodeMenu: (event, card) => latest.read().openMenu('node', event, card.data.node.name),
      onConnectionMenu: (event, { id }) => latest.read().openMenu('connection', event, id),
      onPaneMenu: (event) => latest.read().openMenu('pane', event),
    }),
  );
  const isEmpty = useGraph(graph, ({ nodes }) => nodes.length === 0);

  return (
    <CanvasContext value={canvas}>
      <div
        ref={setElement}
        data-test="workflow-canvas"
        className="workflow-canvas relative size-full min-h-0 min-w-0 overflow-clip select-none"
        onPointerMove={({ clientX, clientY }) => {
          // Stored in a ref, because state would render the whole canvas at each movement of the
          // pointer.
          pointerAt.current = { x: clientX, y: clientY };
        }}
        onFocus={({ target }) => {
          // Browsers generally match `:focus-visible` on such an element for keyboard focus and
          // not for a click, so this selects the card reached with Tab and leaves clicks alone.
          if (isCard(target) && target.matches(':focus-visible')) {
            // Despite its name, the helper also serves focus and the Enter key: it looks up the
            // node that belongs to an element.
            const node = doubleClickedNode(target, graph.getState().graph);
            // The focus also returns from menus and dialogs for all selected cards. The selection must not change then.
            if (node && !picked().includes(node.name)) pick([node.name]);
          }
        }}
        onKeyDown={(event) => {
          // Enter on a control inside a card or elsewhere on the canvas keeps its own effect.
          if (event.key !== 'Enter' || !isCard(event.target)) return;
          const node = doubleClickedNode(event.target, graph.getState().graph);
          if (node) onOpenNode(node);
        }}
        onDoubleClick={({ target }) => {
          // There is no `isCard` test here, because the pointer may hit a part inside a card. The
          // lookup decides whether there is a node to open.
          const node = doubleClickedNode(target, graph.getState().graph);
          if (node) onOpenNode(node);
        }}
      >
        <CanvasBlocksContext value={blocks}>
          <ConnectionCrossingsContext value={crossings}>
            <FarCardsContext value={farCards}>
              <TooltipBox>
                <div className="size-full">
                  <GraphPlane
                    graph={graph}
                    shown={shown}
                    blocks={blocks}
                    editable={editable}
                    onNodeDragStop={acts.onNodeDragStop}
                    onConnect={acts.onConnect}
                    minimapOn={minimapOn && offersMinimap}
                    {...menuHandlers}
                  />
                </div>
              </TooltipBox>
            </FarCardsContext>
          </ConnectionCrossingsContext>
        </CanvasBlocksContext>
        {editable && <AddNodeButton isFirst={isEmpty} onAdd={() => addNode.openAt(points.inMiddle())} />}
        <CanvasToolbar
          editable={editable}
          onShowAll={showAll}
          canUndo={past.length > 0}
          canRedo={future.length > 0}
          onUndo={undo}
          onRedo={redo}
          onTidy={tidy}
          runPanelOn={runPanelOn}
          onToggleRunPanel={onToggleRunPanel}
          minimapOn={minimapOn}
          onToggleMinimap={() => setMinimapOn(!minimapOn)}
          offersMinimap={offersMinimap}
          room={room}
          barRef={setBar}
        />
      </div>
      <CanvasContextMenu
        menu={menu.menu}
        graph={graph}
        editable={editable}
        handlers={menu.handlers}
        onClose={menu.close}
      />
      {addNode.searchAt && (
        <NodeSearchModal types={nodeTypes} onPick={addNode.pick} onClose={addNode.close} />
      )}
      <ConfirmDialog
        open={deleting !== null}
        title="刪除節點"
        message={`確定要刪除「${deleting}」嗎？它的連線也會一起刪掉。`}
        confirmLabel="刪除"
        danger
        onConfirm={acts.confirmDelete}
        onCancel={acts.cancelDelete}
      />
      {question.box}
    </CanvasContext>
  );
}
