/*
 * Draws the results of a search in a popup that is anchored to the input. Results, query and
 * failure come from the search store, and the popup has no open state of its own: it is there as
 * long as the parent renders it, and closing goes through the search. A pick is handed to
 * `onPick`, after which the search is cleared. The popup prevents the defaults of Radix and of the
 * mouse press that would take the focus from the input.
 */
import { cn } from '@velmora/core/look/cn';
import { PICK_SEARCH_FAILED } from '@velmora/core/custom-table/field-input/pick-words';
import { POPUP_CLASS } from '@velmora/core/form/popup-look';
import { failedRead, loadedRead, type NoneWords } from '@velmora/core/async/read';
import type { PickSearch } from '@velmora/hooks/custom-table/pick-search';
import { useEscapeCapture } from '@velmora/hooks/shared/use-escape-capture';
import { ReadLine } from '@velmora/ui/status/read-line';
import { windowPadding } from '@velmora/ui/window-padding';
import { Popover } from 'radix-ui';
import type { ReactNode, RefObject } from 'react';
import { useStore } from 'zustand';
import type { BoxPresses } from './box-presses';

interface PickListProps<Option extends { id: string }> {
  search: PickSearch<Option>;
  /**
   * Gives the popup its place and width, and is the element against which outside presses and
   * focus moves are checked.
   */
  box: RefObject<HTMLElement | null>;
  /**
   * Must be the same object whose `pressed` the input calls, because `keepsList` judges a focus
   * move by whether a press came before it.
   */
  presses: BoxPresses;
  renderOption: (option: Option) => ReactNode;
  isOptionDisabled: (option: Option) => boolean;
  none: NoneWords;
  onPick: (option: Option) => void;
}

/** The open list under a search input. The focus stays in the input. */
export function PickList<Option extends { id: string }>({
  search,
  box,
  presses,
  renderOption,
  isOptionDisabled,
  none,
  onPick,
}: PickListProps<Option>) {
  const results = useStore(search, (state) => state.results);
  const query = useStore(search, (state) => state.query);
  // A failure replaces the message above the list and offers `searchAgain`. The options are still
  // drawn from `results`, whatever it contains.
  const hasFailed = useStore(search, (state) => state.hasFailed);
  useEscapeCapture(
    () => box.current,
    (event) => {
      // Keeps the key from later handlers, so that one Escape does not close both the list and a
      // dialog around the input.
      event.stopImmediatePropagation();
      search.close();
    },
  );

  // `open` is fixed, so Radix cannot hide the popup by itself. Its wish to close is passed to the
  // search, whose state decides whether the parent still renders this list.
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
          <div role="status">
            <ReadLine
              read={hasFailed ? failedRead(PICK_SEARCH_FAILED, search.searchAgain) : loadedRead(results)}
              none={none}
              size="xs"
              className="px-2.5 py-2"
            />
          </div>
          {/* With this key, the results of another search start at the top, however far the list was scrolled. */}
          <ul key={query} className={cn('max-h-48 overflow-y-auto', results.length > 0 && 'py-1')}>
            {results.map((option) => (
              <li key={option.id}>
                <button
                  type="button"
                  // This is not `disabled`, because a press on a disabled button would take the focus from the input.
                  aria-disabled={isOptionDisabled(option)}
                  onClick={() => {
                    // A button with `aria-disabled` still receives clicks, so the pick has to be
                    // refused here. Returning before `clear` also leaves the list and the typed
                    // text as they were.
                    if (isOptionDisabled(option)) return;
                    onPick(option);
                    // Empties the input and closes the list, so that the words of this search do
                    // not remain beside the new chip.
                    search.clear();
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
