import type { ShownList } from '@velmora/hooks/custom-data/rows-list/shown-list';
import type { ListInUse } from '@velmora/hooks/list-in-use/list-in-use';
import { composeRefs } from 'radix-ui/internal';
import { useMemo, type ComponentProps } from 'react';
import { ListedRowsContext, type ListedRows } from './leaving-row-mark';

interface RowsBoxProps extends ComponentProps<'div'> {
  rows: ListedRows['rows'];
  shownList: ShownList;
  inUse: ListInUse;
}

/** The scrolling element of a page's rows. When another list is shown, it scrolls to the top. */
export function RowsBox({ rows, shownList, inUse, ref, ...rest }: RowsBoxProps) {
  const listed = useMemo(() => ({ rows, shownList }), [rows, shownList]);
  const boxRef = useMemo(() => {
    const scrollToTop = (box: HTMLElement | null) =>
      box ? shownList.onOther(() => (box.scrollTop = 0)) : undefined;
    return composeRefs(ref, scrollToTop, inUse.props.ref);
  }, [ref, shownList, inUse]);
  return (
    <ListedRowsContext value={listed}>
      <div {...rest} {...inUse.props} ref={boxRef} />
    </ListedRowsContext>
  );
}
