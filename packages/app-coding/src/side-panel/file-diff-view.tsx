import { ENVIRONMENT_VIEW_WORDS as WORDS } from '@velmora/core/coding/environment-view-words';
import type { Diff } from '@velmora/core/coding/environment-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useFileDiff } from '@velmora/hooks/coding/use-file-diff';
import { StatusText } from '@velmora/ui/form/status-text';
import { FileWindow } from './file-window';
import { LineText, TextLines } from './text-lines';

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
  if (binary) return <StatusText>{WORDS.binaryDiff}</StatusText>;
  return (
    <>
      {text !== '' && <TextLines text={text} label="差異" Line={DiffLine} />}
      {text === '' && !cut && <StatusText>{WORDS.emptyDiff}</StatusText>}
      {cut && <StatusText size="xs">{WORDS.diffCut}</StatusText>}
    </>
  );
}

function DiffLine({ line }: { line: string }) {
  return (
    <div className={`h-5 px-3 ${lineClass(line)}`}>
      <LineText line={line} />
    </div>
  );
}

/** Three plus or minus signs begin the lines that name the file. */
function lineClass(line: string): string {
  if (line.startsWith('+') && !line.startsWith('+++')) return 'bg-success-wash text-success-ink';
  if (line.startsWith('-') && !line.startsWith('---')) return 'bg-danger-wash text-danger-ink';
  return line.startsWith('@@') ? 'text-sky-700 dark:text-sky-300' : 'text-muted';
}
