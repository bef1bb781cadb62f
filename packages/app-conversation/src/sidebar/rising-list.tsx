import { composeRefs } from 'radix-ui/internal';
import { useLayoutEffect, useMemo, useState, type ComponentProps, type ReactNode } from 'react';
import { createPortal } from 'react-dom';

export interface RisingListProps<Item> extends Omit<ComponentProps<'ul'>, 'children'> {
  items: readonly Item[];
  itemClass: string;
  children(item: Item): ReactNode;
}

/**
 * A list whose items often move to the top. To move one item up, React moves every item above it, which takes hundreds
 * of milliseconds in a long list. So each item is rendered into its own element, and only the element of the changed
 * item is moved.
 */
export function RisingList<Item extends { id: string }>({
  items,
  itemClass,
  children,
  ref,
  ...rest
}: RisingListProps<Item>) {
  const [list, setList] = useState<HTMLUListElement | null>(null);
  const listRef = useMemo(() => composeRefs(ref, setList), [ref]);
  const [elements] = useState(() => new Map<string, HTMLElement>());

  useLayoutEffect(() => {
    if (list)
      putInOrder(
        list,
        items.map(({ id }) => elements.get(id)!),
      );
  }, [list, items, elements]);

  return (
    <ul {...rest} ref={listRef}>
      {items.map((item) => (
        <ListItem key={item.id} id={item.id} className={itemClass} elements={elements}>
          {children(item)}
        </ListItem>
      ))}
    </ul>
  );
}

interface ListItemProps {
  id: string;
  className: string;
  elements: Map<string, HTMLElement>;
  children: ReactNode;
}

function ListItem({ id, className, elements, children }: ListItemProps) {
  const [element] = useState(() => {
    const created = Object.assign(document.createElement('li'), { className });
    created.dataset.rowId = id;
    return created;
  });
  useLayoutEffect(() => {
    elements.set(id, element);
    return () => void elements.delete(id);
  }, [elements, id, element]);
  return createPortal(children, element);
}

function putInOrder(list: HTMLElement, ordered: HTMLElement[]): void {
  const focused = document.activeElement;
  const kept = new Set<Element>(ordered);
  for (const element of Array.from(list.children)) if (!kept.has(element)) element.remove();

  let next = list.firstElementChild;
  for (const element of ordered) {
    if (element === next) next = element.nextElementSibling;
    else list.insertBefore(element, next);
  }
  // An element that is moved loses the focus.
  if (focused instanceof HTMLElement && focused !== document.activeElement)
    focused.focus({ preventScroll: true });
}
