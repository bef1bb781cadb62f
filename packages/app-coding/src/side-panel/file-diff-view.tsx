/*
 * Shows the diff of one file in a window, with each line coloured by its kind. The answer of the
 * read goes to FileWindow, which calls back to draw the lines only when the read succeeded.
 */
import { ENVIRONMENT_VIEW_WORDS as WORDS } from '@velmora/core/coding/environment-view-words';
import { type DiffLineKind, diffLineKinds } from '@velmora/core/coding/diff-lines';
import type { Diff } from '@velmora/core/coding/environment-actions';
import { linesOf } from '@velmora/core/coding/lines-of';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useFileDiff } from '@velmora/hooks/coding/use-file-diff';
import { StatusText } from '@velmora/ui/form/status-text';
import { useMemo } from 'react';
import { FileWindow } from './file-window';
import { type LineProps, LineText, TextLines } from './text-lines';

export function FileDiffView({
  folder,
  path,
  onClose,
}: {
  folder: LocalFolderPlace;
  path: string;
  onClose(): void;
}) {
  const answer = useFileDiff(folder, path);
  return (
    <FileWindow
      path={path}
      testId="file-diff"
      answer={answer}
      draw={(diff) => <DiffLines {...diff} />}
      onClose={onClose}
    />
  );
}

function DiffLines({ text, binary, cut }: Diff) {
  // The line component is created per text. Without useMemo each render would make a new component
  // type, and React would remount all the lines.
  const Line = useMemo(() => diffLineOf(text), [text]);
  if (binary) return <StatusText>{WORDS.binaryDiff}</StatusText>;
  // An empty diff that was cut shows only the note about the cut, since calling it empty would
  // mislead.
  return (
    <>
      {text !== '' && <TextLines text={text} label="差異" Line={Line} />}
      {text === '' && !cut && <StatusText>{WORDS.emptyDiff}</StatusText>}
      {cut && <StatusText size="xs">{WORDS.diffCut}</StatusText>}
    </>
  );
}

function diffLineOf(text: string) {
  const kinds = diffLineKinds(linesOf(text));
  return function DiffLine({ line, number }: LineProps) {
    return (
      <div className={`h-5 px-3 ${LINE_CLASS[kinds[number - 1] ?? 'plain']}`}>
        <LineText line={line} />
      </div>
    );
  };
}

const LINE_CLASS: Readonly<Record<DiffLineKind, string>> = {
  added: 'bg-success-wash text-success-ink',
  removed: 'bg-danger-wash text-danger-ink',
  hunk: 'text-sky-700 dark:text-sky-300',
  plain: 'text-muted',
};
