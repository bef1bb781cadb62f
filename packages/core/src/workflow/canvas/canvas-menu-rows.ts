import type { ActionMenuRow } from '../../form/action-menu-row';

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

/** The rows that change nothing. People who may not change the canvas get only these. */
const READING_ROWS: readonly (string | undefined)[] = ['open', 'selectAll'];

const DIVIDER: ActionMenuRow = { divider: true };

/** The rows of the context menu. If there are none, the menu does not open. */
export function canvasMenuRows(
  target: CanvasMenuTarget,
  state: CanvasMenuState,
  handlers: CanvasMenuHandlers,
): ActionMenuRow[] {
  const rows = rowsOf(target, state, handlers);
  return state.editable ? rows : rows.filter(({ key }) => READING_ROWS.includes(key));
}

function rowsOf(target: CanvasMenuTarget, state: CanvasMenuState, handlers: CanvasMenuHandlers) {
  if (target === 'node') return nodeRows(state, handlers.node);
  return target === 'connection' ? connectionRows(handlers.connection) : paneRows(handlers.pane);
}

function nodeRows(
  { pinned, disabled, note, locked }: CanvasMenuState,
  on: NodeMenuHandlers,
): ActionMenuRow[] {
  const lockRow: ActionMenuRow = {
    key: 'lock',
    icon: 'lock',
    label: locked ? '取消鎖定' : '鎖定',
    run: on.lock,
  };
  return [
    { key: 'open', icon: 'gear', label: '開啟設定', run: on.open },
    { key: 'rename', icon: 'pencil', label: '重新命名', run: on.rename },
    { key: 'duplicate', icon: 'copy', label: '複製一份', run: on.duplicate },
    DIVIDER,
    { key: 'copy', icon: 'copy', label: '複製', run: on.copy },
    { key: 'cut', icon: 'scissors', label: '剪下', run: on.cut },
    DIVIDER,
    { key: 'pin', icon: 'pin', label: pinned ? '取消釘選資料' : '釘選資料', run: on.pin },
    ...(note ? [lockRow] : []),
    { key: 'disable', icon: 'power', label: disabled ? '啟用' : '停用', run: on.disable },
    { key: 'note', icon: 'note', label: '加上便利貼', run: on.note },
    DIVIDER,
    { key: 'delete', icon: 'trash', label: '刪除', run: on.remove, danger: true },
  ];
}

const paneRows = (on: PaneMenuHandlers): ActionMenuRow[] => [
  { key: 'add', icon: 'plus', label: '新增節點', run: on.add },
  { key: 'note', icon: 'note', label: '加上便利貼', run: on.note },
  DIVIDER,
  { key: 'selectAll', icon: 'check', label: '全選', run: on.selectAll },
  { key: 'tidy', icon: 'layout', label: '整理排版', run: on.tidy },
];

const connectionRows = (on: ConnectionMenuHandlers): ActionMenuRow[] => [
  { key: 'insert', icon: 'plus', label: '在中間加節點', run: on.insert },
  DIVIDER,
  { key: 'remove', icon: 'trash', label: '刪除連線', run: on.remove, danger: true },
];

/** The nodes to which copy, cut and duplicate apply: all selected ones, if this node is among them. */
export const menuTargets = (picked: readonly string[], nodeName: string): readonly string[] =>
  picked.includes(nodeName) ? picked : [nodeName];
