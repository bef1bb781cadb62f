/*
 * Shows the pages as a foldable tree in which one can be picked as the parent of another page, or
 * the top level instead. The pick belongs to the host and comes back as `value`; only the folds
 * are kept here. `pickerSections` turns the pages, the excluded ids and the folds into labelled
 * sections of rows with a depth, so the tree is drawn as flat lists. Until the pages are loaded, a
 * line with the state of the read takes their place.
 */
import { loadedRead, noneWords } from '@velmora/core/async/read';
import { cn } from '@velmora/core/look/cn';
import { shownPageTitle } from '@velmora/core/document/page-title';
import { mayTakeChild } from '@velmora/core/document/tree/page-rights';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { pickerSections, projectTagOf } from '@velmora/core/document/tree/picker-sections';
import { indentOf, type ShownTreeRow } from '@velmora/core/document/tree/shown-tree-rows';
import { Icon } from '@velmora/ui/button/icon';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useSameWhileEqual } from '@velmora/hooks/shared/use-same-while-equal';
import { useMemo, useState } from 'react';
import { RowsInView } from '../layout/rows-in-view';
import { PageFoldButton } from './page-fold-button';
import type { PickablePages } from './use-pickable-pages';

/**
 * Shared by the button for the top level and those of the pages. The hover colour is left out for
 * disabled and picked buttons, so that it does not cover their own look.
 */
const PICK_CLASS =
  'flex h-8 min-w-0 cursor-pointer items-center gap-2 rounded-md px-2 text-left text-sm -outline-offset-2 transition-colors not-disabled:not-aria-pressed:hover:bg-surface-hover disabled:cursor-not-allowed disabled:text-muted aria-pressed:bg-primary-wash aria-pressed:text-primary-ink';

export interface DocumentTreePickerProps {
  /** The result of `usePickablePages`. The host passes it, so that it checks a pick against the same list. */
  pickable: PickablePages;
  /** The id of the page, null for the top level, or undefined if nothing is picked. */
  value: string | null | undefined;
  onChange: (parentId: string | null) => void;
  /** These pages and their descendants are not shown. */
  excludeIds?: readonly string[];
}

/** Picks the new parent of a page. */
export function DocumentTreePicker({ pickable, ...choice }: DocumentTreePickerProps) {
  // `Choices` is mounted only while the pages are loaded. Its folds are lost if the read leaves
  // that state.
  return (
    <div
      role="group"
      aria-label="文件樹"
      className="max-h-72 min-h-32 overflow-y-auto rounded-md border border-edge bg-surface-3 p-1"
    >
      {pickable.state === 'loaded' ? (
        <Choices pages={pickable.value} {...choice} />
      ) : (
        <ReadLine read={pickable} none={null} reading="載入中…" className="p-2" />
      )}
    </div>
  );
}

type ChoicesProps = Omit<DocumentTreePickerProps, 'pickable'> & { pages: readonly SidebarPageRow[] };

function Choices({ pages, value, onChange, excludeIds }: ChoicesProps) {
  // Holds the ids of the closed pages, so an empty set means that the whole tree is open, and
  // pages that are added later start open too.
  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set());
  // A host may write the list inline and so pass a new array on each render. Keeping the former
  // one while the contents are equal saves the sections from being worked out again.
  const excluded = useSameWhileEqual(excludeIds);
  // The fallback `[]` is inside the callback, because as a dependency it would be a new array each
  // time.
  const sections = useMemo(() => pickerSections(pages, excluded ?? [], folded), [pages, excluded, folded]);

  // `delete` returns false if the id was not in the set, and then it is added. From {a}, toggling
  // a gives {} and toggling b gives {a, b}. The set is copied, since React and the memo above
  // notice a change only by a new object.
  function toggle(id: string): void {
    const next = new Set(folded);
    if (!next.delete(id)) next.add(id);
    setFolded(next);
  }

  // The top level is marked as picked only for null. With undefined nothing is marked, so the two
  // must not be merged. The top level can also be picked if there are no sections, in which case
  // the last line tells that there are no other pages.
  return (
    <>
      <button
        type="button"
        data-test="tree-pick-top"
        aria-pressed={value === null}
        onClick={() => onChange(null)}
        className={cn(PICK_CLASS, 'w-full')}
      >
        <Icon name="board" />
        <span data-test="tree-title">最上層</span>
      </button>
      {sections.map(({ label, rows }, index) => (
        <section key={label} data-test="tree-section">
          <h3 data-test="tree-group" className={cn('px-2 py-1 text-xs text-muted', index > 0 && 'mt-2')}>
            {label}
          </h3>
          <RowsInView rows={rows}>
            {({ page, depth }) => (
              <PickerRow
                key={page.id}
                page={page}
                depth={depth}
                isFolded={folded.has(page.id)}
                isPicked={value === page.id}
                onFold={() => toggle(page.id)}
                onPick={() => onChange(page.id)}
              />
            )}
          </RowsInView>
        </section>
      ))}
      <ReadLine read={loadedRead(sections)} none={noneWords('沒有其他可以選擇的文件。')} className="p-2" />
    </>
  );
}

interface PickerRowProps extends ShownTreeRow {
  isFolded: boolean;
  isPicked: boolean;
  onFold: () => void;
  onPick: () => void;
}

function PickerRow({ page, depth, isFolded, isPicked, onFold, onPick }: PickerRowProps) {
  // A page that may not take a child is still shown, with a lock. Its fold button keeps working,
  // so that the pages below it can be reached and picked.
  const isLocked = !mayTakeChild(page);
  // Pages further down get an empty tag, for which no element is rendered.
  const tag = depth === 0 ? projectTagOf(page) : '';
  // A page without children gets an empty space in place of the fold button, so that the titles of
  // one depth line up.
  return (
    <li className="flex h-8 items-center gap-1" style={{ paddingLeft: indentOf(depth) }}>
      {page.children.length > 0 ? (
        <PageFoldButton
          data-test="tree-fold"
          data-page-id={page.id}
          title={page.title}
          isFolded={isFolded}
          onClick={onFold}
        />
      ) : (
        <span className="w-4 shrink-0" />
      )}
      <button
        type="button"
        data-test="tree-pick"
        data-page-id={page.id}
        disabled={isLocked}
        aria-pressed={isPicked}
        onClick={onPick}
        className={cn(PICK_CLASS, 'flex-1')}
      >
        <Icon name="page" />
        <span data-test="tree-title" className="flex-1 truncate">
          {toVisibleText(shownPageTitle(page.title))}
        </span>
        {tag && (
          <span data-test="tree-project" className="max-w-2/5 truncate text-xs text-muted">
            {toVisibleText(tag)}
          </span>
        )}
        {isLocked && <Icon name="lock" />}
      </button>
    </li>
  );
}
