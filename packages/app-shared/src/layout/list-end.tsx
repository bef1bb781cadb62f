import { useLoadMore, type LoadMoreOptions } from './use-load-more';

export interface ListEndProps extends Pick<LoadMoreOptions, 'landed'> {
  /** Called each time that the list's end comes into view. */
  onReached: () => void;
}

/** The mark at the end of a list that is read in batches, drawn only while another batch may follow. */
export function ListEnd({ onReached, landed }: ListEndProps) {
  const ref = useLoadMore({ rootMargin: '200px 0px', onReach: onReached, landed });
  return <div ref={ref} data-test="list-end" className="h-px" />;
}
