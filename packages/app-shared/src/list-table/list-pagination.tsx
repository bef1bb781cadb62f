/*
 * Draws the buttons for the pages of a list and a line with its totals. `pageItems` turns the meta
 * data into the current page, the page count and the items between the two outer buttons. A press
 * just hands the wanted number to `onPage`, so the buttons change when new `meta` arrives.
 */
import { cn } from '@velmora/core/look/cn';
import type { ListPage } from '@velmora/core/list-table/list-answer';
import { pageItems } from '@velmora/core/list-table/page-items';
import { Button } from '@velmora/ui/button/button';

export function ListPagination({ meta, onPage }: { meta: ListPage['meta']; onPage(page: number): void }) {
  // A null in `items` is a gap, drawn as an ellipsis and keyed by its position because it has no
  // number. The outer buttons compare with `<=` and `>=`, so page 1 with a count of 0 disables
  // both.
  const { page, pageCount, items } = pageItems(meta);

  return (
    <div className="flex flex-wrap items-center justify-between gap-2">
      <div role="group" aria-label="頁次" className="flex items-center gap-1">
        <Button
          variant="quiet"
          size="toolbar"
          data-move="back"
          disabled={page <= 1}
          onClick={() => onPage(page - 1)}
        >
          上一頁
        </Button>
        {items.map((item, at) =>
          item === null ? (
            <span key={`gap-${at}`} className="px-1 text-muted">
              …
            </span>
          ) : (
            <Button
              key={item}
              data-move={`page-${item}`}
              variant="quiet"
              size="toolbar"
              aria-label={`第 ${item} 頁`}
              aria-current={item === page ? 'page' : undefined}
              className={cn('min-w-7', item === page && 'bg-primary-wash text-primary-ink')}
              onClick={() => onPage(item)}
            >
              {item}
            </Button>
          ),
        )}
        <Button
          variant="quiet"
          size="toolbar"
          data-move="on"
          disabled={page >= pageCount}
          onClick={() => onPage(page + 1)}
        >
          下一頁
        </Button>
      </div>
      <p className="text-xs text-muted">
        第 {meta.current_page} / {pageCount} 頁，共 {meta.total.toLocaleString()} 筆
      </p>
    </div>
  );
}
