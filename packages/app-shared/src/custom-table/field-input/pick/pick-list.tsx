import { cn } from '@velmora/core/cn';
import { POPUP_CLASS } from '@velmora/core/form/popup-look';
import type { PickSearch } from '@velmora/hooks/custom-table/pick-search';
import { useEscapeCapture } from '@velmora/hooks/shared/use-escape-capture';
import { windowPadding } from '@velmora/ui/window-padding';
import { Popover } from 'radix-ui';
import type { ReactNode, RefObject } from 'react';
import { useStore } from 'zustand';
import type { BoxPresses } from './box-keeps-list';

interface PickListProps<Option extends { id: string }> {
  search: PickSearch<Option>;
  box: RefObject<HTMLElement | null>;
  presses: BoxPresses;
  renderOption: (option: Option) => ReactNode;
  isOptionDisabled: (option: Option) => boolean;
  emptyText: string;
  onPick: (option: Option) => void;
}

/** The open list under a search box, which keeps the focus all the while. */
export function PickList<Option extends { id: string }>({
  search,
  box,
  presses,
  renderOption,
  isOptionDisabled,
  emptyText,
  onPick,
}: PickListProps<Option>) {
  const results = useStore(search, (state) => state.results);
  const query = useStore(search, (state) => state.query);
  useEscapeCapture(
    () => box.current,
    (event) => {
      event.stopImmediatePropagation();
      search.close();
    },
  );

  return (
    <Popover.Root open onOpenChange={(open) => !open && search.close()}>
      <Popover.Anchor virtualRef={box as RefObject<HTMLElement>} />
      <Popover.Portal>
        <Popover.Content
          role={undefined}
          align="start"
          sideOffset={4}
          collisionPadding={windowPadding()}
          hideWhenDetached
          className={cn(POPUP_CLASS, 'w-(--radix-popover-trigger-width)')}
          onOpenAutoFocus={(event) => event.preventDefault()}
          onCloseAutoFocus={(event) => event.preventDefault()}
          onInteractOutside={(event) => presses.keepsList(event, box.current) && event.preventDefault()}
          onMouseDown={(event) => event.preventDefault()}
        >
          <p role="status" className={cn(results.length === 0 && 'px-2.5 py-2 text-xs text-muted')}>
            {results.length === 0 && emptyText}
          </p>
          {/* The key makes what other words find begin at its top, however far the list was scrolled. */}
          <ul key={query} className={cn('max-h-48 overflow-y-auto', results.length > 0 && 'py-1')}>
            {results.map((option) => (
              <li key={option.id}>
                <button
                  type="button"
                  // Not `disabled`: a press on such a button would take the focus from the box.
                  aria-disabled={isOptionDisabled(option)}
                  onClick={() => {
                    if (isOptionDisabled(option)) return;
                    onPick(option);
                    search.picked();
                  }}
                  className="flex w-full min-w-0 cursor-pointer items-center gap-2 px-2.5 py-1.5 text-left text-sm hover:bg-primary-wash hover:text-primary-ink aria-disabled:cursor-not-allowed aria-disabled:bg-transparent aria-disabled:text-ink aria-disabled:opacity-50"
                >
                  {renderOption(option)}
                </button>
              </li>
            ))}
          </ul>
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}
