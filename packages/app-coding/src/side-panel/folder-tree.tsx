/*
 * Shows a local folder as a tree that is read one level at a time. LevelRows turns the read of one
 * level into rows, or into a note while it is loading, refused or empty. Each FolderTreeRow holds
 * whether it is open, asks useFolderLevel for its own level, and renders LevelRows one step
 * deeper, so the two call each other down the tree. The same tree object is handed to all depths
 * and carries the folder, the signal to read again and the handler for files.
 */
import { cn } from '@velmora/core/look/cn';
import { ENVIRONMENT_VIEW_WORDS as WORDS } from '@velmora/core/coding/environment-view-words';
import { folderRefusalWords } from '@velmora/core/coding/local-folder-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { FolderEntry } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { type LevelRead, useFolderLevel } from '@velmora/hooks/coding/use-folder-level';
import { Icon } from '@velmora/ui/button/icon';
import { Spinner } from '@velmora/ui/status/spinner';
import { memo, type ReactNode, useState } from 'react';
import { PATH_ROW_CLASS, RowsOnScroll } from './path-list';

/** What all rows of one tree share. */
interface Tree {
  folder: LocalFolderPlace;
  /** All open folders are read again whenever this number changes. */
  readAgain: number;
  onOpenFile(path: string): void;
}

interface RowPlace {
  depth: number;
  tree: Tree;
}

export function LevelRows({ read, depth, tree }: RowPlace & { read: LevelRead }) {
  if (read.state === 'closed') return null;
  if (read.state === 'refused') return <NoteRow depth={depth}>{folderRefusalWords(read.refusal)}</NoteRow>;
  if (read.state === 'loading') {
    return (
      <NoteRow depth={depth}>
        <span role="status" aria-label="載入中" className="flex">
          <Spinner size="4" tone="quiet" />
        </span>
      </NoteRow>
    );
  }

  // Both notes are independent of the rows: an empty level gets the empty note, and a level with
  // more entries gets its note after the last row.
  const { entries, more } = read.level;
  return (
    <>
      {entries.length === 0 && <NoteRow depth={depth}>{WORDS.emptyFolder}</NoteRow>}
      <RowsOnScroll
        rows={entries}
        draw={(entry) => <FolderTreeRow key={entry.path} entry={entry} depth={depth} tree={tree} />}
      />
      {more && <NoteRow depth={depth}>{WORDS.moreEntries}</NoteRow>}
    </>
  );
}

/**
 * The memo only helps while entry, depth and tree keep their identity, so a new tree object
 * renders all rows again.
 */
const FolderTreeRow = memo(function FolderTreeRow({ entry, depth, tree }: RowPlace & { entry: FolderEntry }) {
  const isFolder = entry.kind === 'folder';
  // This lives in the row, which is keyed by its path. When a parent's nested list is unmounted,
  // the open state of the folders inside it is lost.
  const [isOpen, setOpen] = useState(false);
  // Hooks may not be conditional, so files call it too, with false as the third argument, like
  // folded folders.
  const read = useFolderLevel(tree.folder, entry.path, isFolder && isOpen, tree.readAgain);

  return (
    <li>
      <button
        type="button"
        data-test="folder-entry"
        data-tip={entry.path}
        aria-expanded={isFolder ? isOpen : undefined}
        className={cn(PATH_ROW_CLASS, isFolder && 'font-semibold')}
        style={indentOf(depth)}
        onClick={() => (isFolder ? setOpen(!isOpen) : tree.onOpenFile(entry.path))}
      >
        <span className="flex w-4 shrink-0 text-muted">
          {isFolder && <Icon name={isOpen ? 'chevronDown' : 'chevronRight'} />}
        </span>
        <span className="truncate">{toVisibleText(entry.name)}</span>
      </button>
      {read.state !== 'closed' && (
        <ul>
          <LevelRows read={read} depth={depth + 1} tree={tree} />
        </ul>
      )}
    </li>
  );
});

function NoteRow({ depth, children }: { depth: number; children: ReactNode }) {
  return (
    // Inside of a folder it is aligned with the names, after the space for their fold buttons.
    <li className={cn('p-1.5 text-xs text-muted', depth > 0 && 'ml-4')} style={indentOf(depth)}>
      {children}
    </li>
  );
}

/**
 * Depth 0 gives 0.375rem and depth 2 gives 1.875rem.
 */
const indentOf = (depth: number) => ({ paddingLeft: `${0.375 + depth * 0.75}rem` });
