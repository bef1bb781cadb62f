import type { Desk, DeskMenuItem } from '../../shared/stand-in/desk';
import { type DeskLayer, element } from './desk-layer';

/** Shows menus as a simple list over the page. Like native menus, they do not take the focus. */
export function createMenuList(
  layer: DeskLayer,
  onPointer: (x: number, y: number) => void,
): Pick<Desk, 'showMenu' | 'closeMenu'> {
  let close: (() => void) | undefined;
  let pointer = { x: 0, y: 0 };

  // The pointer's position is always tracked, because the program needs it when a menu opens, and the pointer may not
  // move again.
  addEventListener(
    'pointermove',
    ({ clientX: x, clientY: y }) => {
      pointer = { x, y };
      if (close) onPointer(x, y);
    },
    { capture: true, passive: true },
  );

  function showMenu(items: DeskMenuItem[], at: { x: number; y: number }): Promise<number | null> {
    close?.();
    return new Promise((resolve) => {
      const list = element('div', 'over menu');
      const rows = items.map(rowOf);
      let marked = -1;

      const mark = (index: number) => {
        rows[marked]?.classList.remove('at');
        marked = index;
        rows[marked]?.classList.add('at');
      };
      const step = (by: number) => {
        const open = items.flatMap((item, index) => (isOpen(item) ? [index] : []));
        const from = open.indexOf(marked);
        mark(open[(from + by + (from < 0 && by < 0 ? 1 : 0) + open.length) % open.length] ?? -1);
      };
      const end = (chosen: number | null) => {
        close = undefined;
        listeners.abort();
        list.remove();
        resolve(chosen);
      };
      const choose = (index: number) => {
        const item = items[index];
        if (item && isOpen(item)) end(index);
      };

      const listeners = new AbortController();
      const capture = { capture: true, signal: listeners.signal };
      addEventListener(
        'keydown',
        (event) => {
          event.preventDefault();
          event.stopImmediatePropagation();
          if (event.key === 'Escape') end(null);
          else if (event.key === 'ArrowDown') step(1);
          else if (event.key === 'ArrowUp') step(-1);
          else if (event.key === 'Enter') choose(marked);
        },
        capture,
      );
      addEventListener(
        'pointerdown',
        (event) => {
          // A dialog of the page must not treat a click on the menu as one outside the dialog, and close.
          if (isWithin(list, event)) event.stopImmediatePropagation();
          else end(null);
        },
        capture,
      );
      addEventListener('blur', () => end(null), { signal: listeners.signal });

      list.addEventListener('mousedown', (event) => event.preventDefault());
      rows.forEach((row, index) => {
        row.addEventListener('pointerenter', () => mark(index));
        row.addEventListener('click', () => choose(index));
      });
      list.append(...rows);
      list.style.left = `${at.x}px`;
      list.style.top = `${at.y}px`;
      layer.add(list);
      list.style.left = `${Math.max(0, Math.min(at.x, innerWidth - list.offsetWidth))}px`;
      close = () => end(null);
      onPointer(pointer.x, pointer.y);
    });
  }

  return { showMenu, closeMenu: () => close?.() };
}

/**
 * Compares positions, because the menu is in a closed shadow tree, so the event does not tell which element was
 * clicked.
 */
function isWithin(list: HTMLElement, { clientX, clientY }: PointerEvent): boolean {
  const { left, right, top, bottom } = list.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}

function isOpen(item: DeskMenuItem): boolean {
  return item.label !== null && item.enabled;
}

function rowOf(item: DeskMenuItem): HTMLElement {
  if (item.label === null) return element('hr');
  const row = element('div', 'item');
  row.setAttribute('aria-disabled', String(!item.enabled));
  row.style.paddingInlineStart = `${10 + item.depth * 16}px`;
  row.append(element('span', '', item.label), element('span', 'key', item.key));
  return row;
}
