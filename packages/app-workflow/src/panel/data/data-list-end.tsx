import { ListEnd, type ListEndProps } from '@velmora/app-shared/layout/list-end';

/** The end of a list that is rendered in batches. It stays in view when the list is scrolled sideways. */
export function DataListEnd(props: ListEndProps) {
  return (
    <div className="sticky left-0 w-px">
      <ListEnd {...props} />
    </div>
  );
}
