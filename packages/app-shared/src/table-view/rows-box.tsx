import type { ShownList } from '@velmora/hooks/custom-data/rows-list/shown-list';
import type { ListInUse } from '@velmora/hooks/list-in-use/list-in-use';
import { composeRefs } from 'radix-ui/internal';
import { useMemo, type ComponentProps } from 'react';

interface RowsBoxProps extends ComponentProps<'div'> {
  shownList: ShownList;
  inUse: ListInUse;
}

/** The scrolling element of a page's rows. When another list is shown, it scrolls to the top. */
export function RowsBox({ shownList, inUse, ref, ...rest }: RowsBoxProps) {
  const boxRef = useMemo(() => {
    const scrollToTop = (box: HTMLElement | null) =>
      box ? shownList.onOther(() => (box.scrollTop = 0)) : undefined;
    return composeRefs(ref, scrollToTop, inUse.props.ref);
  }, [ref, shownList, inUse]);
  return <div {...rest} {...inUse.props} ref={boxRef} />;
}
