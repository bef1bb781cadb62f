/*
 * Draws the window in which a person searches the node types and picks one. The typed words go
 * through useComposedText to searchSections, which splits the loaded types into the sections that
 * are drawn. The first type of the first section is the one that Enter picks. Enter and a click
 * share one pick function, which hands the type to the caller and closes the window.
 */
import { mapRead, noneWords, rowsOf, type Read } from '@velmora/core/async/read';
import { searchSections } from '@velmora/core/workflow/canvas/node-search';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { cn } from '@velmora/core/look/cn';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useComposedText } from '@velmora/hooks/shared/use-composed-text';
import { Icon } from '@velmora/ui/button/icon';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useId, useMemo, useState } from 'react';
import { NodeTypeIcon } from '../nodes/node-type-icon';

/** The form in the window of the new node. Its first text box gets the focus. */
const NODE_FORM = '[data-test=node-form]';

export interface NodeSearchModalProps {
  types: Read<readonly NodeType[]>;
  onPick: (type: NodeType) => void;
  onClose: () => void;
}

export function NodeSearchModal({ types, onPick, onClose }: NodeSearchModalProps) {
  const [words, setWords] = useState('');
  // The text box shows words, but the list is searched with the value that this hook derives from
  // them, so the two can differ for a moment.
  const search = useComposedText(words);
  const known = rowsOf(types);
  const { sections, nothingFound } = useMemo(() => searchSections(known, search), [known, search]);
  // Without a search, no type is highlighted and Enter picks nothing. If a search gives the
  // sections [A, B] and [C], this is A. If it gives no sections, this is undefined.
  const firstFound = search.trim() === '' ? undefined : sections[0]?.types[0];
  const pick = (type: NodeType) => {
    // Both calls are in one function because openToWrite is given the whole step, together with
    // the selector of the form that follows. The type is handed over before the window closes.
    const open = () => {
      onPick(type);
      onClose();
    };
    openToWrite(open, NODE_FORM, { replaces: true });
  };
  // The message in the body also appears when types were loaded but none match. The read still
  // holds rows then, so they are mapped to an empty list and ReadLine has none to count.
  return (
    <ModalShell title="新增節點" widthClass="max-w-3xl" bodyClass="p-0" onClose={onClose}>
      <div className="sticky top-0 z-10 border-b border-line bg-surface-2 p-4">
        <div className="relative flex items-center">
          <Icon name="search" className="pointer-events-none absolute left-2.5 text-muted" />
          <TextInput
            aria-label="搜尋節點"
            enterKeyHint="search"
            placeholder="搜尋節點"
            className="pl-8"
            value={words}
            onChange={(next) => setWords(String(next))}
            onKeyDown={(event) => {
              // An Enter that belongs to an input method only confirms the composed characters, so
              // it must not pick a node. Without a match, the key keeps its default action.
              if (event.key !== 'Enter' || isImeKey(event.nativeEvent) || !firstFound) return;
              event.preventDefault();
              pick(firstFound);
            }}
          />
        </div>
      </div>
      <div className="flex min-h-80 flex-col gap-5 p-4">
        {(nothingFound || known.length === 0) && (
          <div className="m-auto">
            <ReadLine read={mapRead(types, () => [])} none={noneWords('找不到符合的節點。')} centered />
          </div>
        )}
        {sections.map(({ key, label, types: listed }) => (
          <TypeSection key={key} label={label} types={listed} firstFound={firstFound} onPick={pick} />
        ))}
      </div>
    </ModalShell>
  );
}

interface TypeSectionProps {
  label: string;
  types: readonly NodeType[];
  /** The node type that Enter picks. */
  firstFound: NodeType | undefined;
  onPick: (type: NodeType) => void;
}

/**
 * Draws one group of node types as a grid of buttons. A group with an empty label has no heading
 * that aria-labelledby could point to, so it gets a fixed aria-label instead. The highlight
 * compares objects and not names, so firstFound must be the same object as the one in the list.
 */
function TypeSection({ label, types, firstFound, onPick }: TypeSectionProps) {
  const headingId = useId();
  return (
    <section aria-labelledby={label ? headingId : undefined} aria-label={label ? undefined : '搜尋結果'}>
      {label && (
        <h3 id={headingId} className="mb-2 text-xs font-semibold text-muted">
          {label}
        </h3>
      )}
      <div className="grid grid-cols-1 gap-1 sm:grid-cols-2 md:grid-cols-3">
        {types.map((type) => (
          <button
            key={type.name}
            type="button"
            className={cn(
              'flex items-center gap-3 rounded-md p-2 text-left hover:bg-surface-hover active:bg-surface-press',
              type === firstFound && 'bg-surface-hover',
            )}
            onClick={() => onPick(type)}
          >
            <span className="flex size-9 shrink-0 items-center justify-center rounded-md bg-primary-wash text-lg text-primary-ink">
              <NodeTypeIcon name={type.icon} />
            </span>
            <span className="min-w-0">
              <span className="block truncate">{type.label}</span>
              {type.description && (
                <span className="block truncate text-xs text-muted">{type.description}</span>
              )}
            </span>
          </button>
        ))}
      </div>
    </section>
  );
}
