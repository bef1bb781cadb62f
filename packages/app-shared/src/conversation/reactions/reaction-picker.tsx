/*
 * Shows a searchable grid of reactions in a modal popover at a given point of the window. The
 * outer component remembers which element had the focus and rebuilds the inner one for each new
 * place. The inner one handles position, focus and closing, and its content holds the search text
 * and the category, so a rebuild resets both. Choosing a glyph or dismissing the popover only
 * calls the parent, which closes the picker by no longer rendering it.
 */
import { cn } from '@velmora/core/look/cn';
import {
  isSearchingReactions,
  REACTION_CATEGORIES,
  reactionsMatching,
} from '@velmora/core/conversation/reactions/reaction-catalog';
import type { PickerPlace } from '@velmora/core/conversation/reactions/reaction-picker-place';
import { BOX_CLASS } from '@velmora/core/form/box-look';
import { POPUP_MOTION_CLASS } from '@velmora/core/form/popup-look';
import { noneWords, loadedRead } from '@velmora/core/async/read';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useComposedText } from '@velmora/hooks/shared/use-composed-text';
import { IconButton } from '@velmora/ui/button/icon-button';
import { ReadLine } from '@velmora/ui/status/read-line';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { Popover } from 'radix-ui';
import { useRef, useState } from 'react';
import { ConversationIcon } from '../conversation-icon';
import { ADD_REACTION_WORDS } from './message-reactions';
import { ReactionIcon } from './reaction-icon';

export interface ReactionPickerProps {
  /**
   * The top left corner of the panel, in window coordinates. The popover does not avoid
   * collisions, so the place must already leave room for the panel.
   */
  place: PickerPlace;
  /**
   * Must unmount the picker, because `open` is fixed to true and the popover cannot close by
   * itself.
   */
  onClose: () => void;
  onSelect: (name: string) => void;
}

/** The emoji picker. It is open while it is mounted, and starts afresh when its position changes. */
export function ReactionPicker(props: ReactionPickerProps) {
  // Read during the first render, before the popover moves the focus into its panel. It is kept
  // outside the keyed component, so a rebuild for a new place does not mistake an element of the
  // old panel for the opener.
  const [opener] = useState(() => document.activeElement);
  // A move from top 100, left 40 to top 100, left 60 changes the key from `100 40` to `100 60`,
  // and React mounts a new picker.
  return <PlacedReactionPicker key={`${props.place.top} ${props.place.left}`} {...props} opener={opener} />;
}

function PlacedReactionPicker({
  place,
  opener,
  onClose,
  onSelect,
}: ReactionPickerProps & { opener: Element | null }) {
  // Radix needs only an object that can be measured, so an empty rectangle serves in place of a
  // trigger. `useRef` keeps the object of the first render, which is why a new `place` takes
  // effect only through the key above.
  const anchor = useRef({ getBoundingClientRect: () => new DOMRect(place.left, place.top, 0, 0) });
  const panel = useRef<HTMLDivElement>(null);

  return (
    <Popover.Root modal open onOpenChange={() => onClose()}>
      <Popover.Anchor virtualRef={anchor} />
      <Popover.Portal>
        <Popover.Content
          ref={panel}
          aria-label={ADD_REACTION_WORDS}
          side="bottom"
          align="start"
          avoidCollisions={false}
          className={cn(
            'z-50 w-[calc(100vw-2rem)] max-w-80 rounded-lg border border-line bg-surface-2 shadow-lg outline-none',
            POPUP_MOTION_CLASS,
          )}
          // Focusing the search box would open a phone's keyboard.
          onOpenAutoFocus={(event) => {
            event.preventDefault();
            panel.current?.focus({ preventScroll: true });
          }}
          // Radix returns the focus only to its own trigger, which this picker does not have.
          onCloseAutoFocus={(event) => {
            event.preventDefault();
            // The opener can have left the page while the picker was open, and then the focus is
            // not moved. `preventScroll` keeps the messages where they are.
            if (opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
          }}
          onEscapeKeyDown={(event) => isImeKey(event) && event.preventDefault()}
        >
          <ReactionChoices onSelect={onSelect} />
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}

function ReactionChoices({ onSelect }: Pick<ReactionPickerProps, 'onSelect'>) {
  const [query, setQuery] = useState('');
  // Holds the category object itself, since the pressed tab is found by identity. The catalog must
  // have at least one category.
  const [active, setActive] = useState(REACTION_CATEGORIES[0]!);
  const search = useComposedText(query);
  const isSearching = isSearchingReactions(search);
  // A search ignores the active category and hides the tabs. `active` is kept meanwhile, so
  // clearing the search brings back the category chosen before.
  const icons = isSearching ? reactionsMatching(search) : active.icons;

  return (
    <TooltipBox>
      <div>
        <div className="relative m-2 flex items-center">
          <ConversationIcon name="search" className="pointer-events-none absolute left-2.5 text-muted" />
          <input
            aria-label="搜尋表情"
            enterKeyHint="search"
            placeholder="搜尋表情..."
            className={cn(BOX_CLASS, 'pl-8')}
            value={query}
            onChange={(event) => setQuery(event.target.value)}
          />
        </div>
        {!isSearching && (
          <div className="flex overflow-x-auto border-b border-line px-2 pb-1.5 [scrollbar-width:none]">
            {REACTION_CATEGORIES.map((category) => (
              <IconButton
                key={category.id}
                label={category.label}
                data-tip={category.label}
                aria-pressed={category === active}
                className="size-8 -outline-offset-2"
                onClick={() => setActive(category)}
              >
                <ReactionIcon name={category.icon} size={20} />
              </IconButton>
            ))}
          </div>
        )}
        <div className="h-64 overflow-y-auto p-2">
          {icons.length === 0 ? (
            <div className="flex h-full items-center justify-center">
              <ReadLine read={loadedRead(icons)} none={noneWords('找不到符合的表情')} />
            </div>
          ) : (
            <div className="grid grid-cols-8 justify-items-center">
              {icons.map(({ name, label }) => (
                <IconButton
                  key={name}
                  label={label}
                  data-tip={label}
                  className="size-9 text-ink/80"
                  onClick={() => onSelect(name)}
                >
                  <ReactionIcon name={name} size={24} />
                </IconButton>
              ))}
            </div>
          )}
        </div>
      </div>
    </TooltipBox>
  );
}
