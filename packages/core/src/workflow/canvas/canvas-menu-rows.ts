import type { ActionMenuAct, ActionMenuDivider, ActionMenuRow } from '../../form/action-menu-row';

export type CanvasMenuTarget = 'node' | 'connection' | 'pane';

/** The state of the canvas, and of the node for which the menu is opened. */
export interface CanvasMenuState {
  /** Whether the person may change the canvas. */
  editable: boolean;
  pinned: boolean;
  disabled: boolean;
  /** Whether the node is a sticky note. */
  note: boolean;
  /** Whether the note is locked. */
  locked: boolean;
}

type Handlers<Key extends string> = Readonly<Record<Key, () => void>>;

export type NodeMenuHandlers = Handlers<
  'open' | 'rename' | 'duplicate' | 'copy' | 'cut' | 'pin' | 'lock' | 'disable' | 'note' | 'remove'
>;
export type PaneMenuHandlers = Handlers<'add' | 'note' | 'selectAll' | 'tidy'>;
export type ConnectionMenuHandlers = Handlers<'insert' | 'remove'>;

export interface CanvasMenuHandlers {
  node: NodeMenuHandlers;
  pane: PaneMenuHandlers;
  connection: ConnectionMenuHandlers;
}

/** `edits` marks a row that is only shown to people who may change the canvas. */
type MarkedRow = (ActionMenuAct & { edits?: true }) | (ActionMenuDivider & { edits?: undefined });

const DIVIDER: MarkedRow = { divider: true };

/** The rows of the context menu. If there are none, the menu does not open. */
export function canvasMenuRows(
  target: CanvasMenuTarget,
  state: CanvasMenuState,
  handlers: CanvasMenuHandlers,
): ActionMenuRow[] {
  const offered = rowsOf(target, state, handlers).filter(({ edits }) => state.editable || !edits);
  const kept: ActionMenuRow[] = [];
  for (const [at, { edits: _edits, ...row }] of offered.entries()) {
    const next = offered[at + 1];
    // A divider is only kept between two rows, and only one of several in succession.
    if (!row.divider || (kept.length > 0 && next && !next.divider)) kept.push(row as ActionMenuRow);
  }
  return kept;
}

function rowsOf(target: CanvasMenuTarget, state: CanvasMenuState, handlers: CanvasMenuHandlers) {
  if (target === 'node') return nodeRows(state, handlers.node);
  return target === 'connection' ? connectionRows(handlers.connection) : paneRows(handlers.pane);
}

function nodeRows({ pinned, disabled, note, locked }: CanvasMenuState, on: NodeMenuHandlers): MarkedRow[] {
  const lockRow: MarkedRow = {
    key: 'lock',
    icon: 'lock',
    label: locked ? '取消鎖定' : '鎖定',
    run: on.lock,
    edits: true,
  };
  return [
    { key: 'open', icon: 'gear', label: '開啟設定', run: on.open },
    { key: 'rename', icon: 'pencil', label: '重新命名', run: on.rename, edits: true },
    { key: 'duplicate', icon: 'copy', label: '複製一份', run: on.duplicate, edits: true },
    DIVIDER,
    { key: 'copy', icon: 'copy', label: '複製', run: on.copy, edits: true },
    { key: 'cut', icon: 'scissors', label: '剪下', run: on.cut, edits: true },
    DIVIDER,
    { key: 'pin', icon: 'pin', label: pinned ? '取消釘選資料' : '釘選資料', run: on.pin, edits: true },
    ...(note ? [lockRow] : []),
    { key: 'disable', icon: 'power', label: disabled ? '啟用' : '停用', run: on.disable, edits: true },
    { key: 'note', icon: 'note', label: '加上便利貼', run: on.note, edits: true },
    DIVIDER,
    { key: 'delete', icon: 'trash', label: '刪除', run: on.remove, danger: true, edits: true },
  ];
}

const paneRows = (on: PaneMenuHandlers): MarkedRow[] => [
  { key: 'add', icon: 'plus', label: '新增節點', run: on.add, edits: true },
  { key: 'note', icon: 'note', label: '加上便利貼', run: on.note, edits: true },
  DIVIDER,
  { key: 'selectAll', icon: 'check', label: '全選', run: on.selectAll },
  { key: 'tidy', icon: 'layout', label: '整理排版', run: on.tidy, edits: true },
];

const connectionRows = (on: ConnectionMenuHandlers): MarkedRow[] => [
  { key: 'insert', icon: 'plus', label: '在中間加節點', run: on.insert, edits: true },
  DIVIDER,
  { key: 'remove', icon: 'trash', label: '刪除連線', run: on.remove, danger: true, edits: true },
];

/** The nodes to which copy, cut and duplicate apply: all selected ones, if this node is among them. */
export const menuTargets = (picked: readonly string[], nodeName: string): readonly string[] =>
  picked.includes(nodeName) ? picked : [nodeName];
