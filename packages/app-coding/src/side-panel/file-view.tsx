/*
 * Shows the content of one file in a window with numbered lines. FileWindow handles waiting and
 * refusals, so the drawing code here sees only a file that was read.
 */
import { binaryFileWords, ENVIRONMENT_VIEW_WORDS } from '@velmora/core/coding/environment-view-words';
import type { ViewedFile } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useViewedFile } from '@velmora/hooks/coding/use-viewed-file';
import { StatusText } from '@velmora/ui/form/status-text';
import { FileWindow } from './file-window';
import { type LineProps, LineText, TextLines } from './text-lines';

export function FileView({
  folder,
  path,
  onClose,
}: {
  folder: LocalFolderPlace;
  path: string;
  onClose(): void;
}) {
  const answer = useViewedFile(folder, path);
  return (
    <FileWindow
      path={path}
      testId="file-view"
      answer={answer}
      draw={(file) => <NumberedLines file={file} />}
      onClose={onClose}
    />
  );
}

/**
 * Binary is tested before the text, so such a file shows its size and not its content. An empty
 * file gets a message instead of a lone line number.
 */
function NumberedLines({ file }: { file: ViewedFile }) {
  if (file.binary) return <StatusText>{binaryFileWords(file.size)}</StatusText>;
  if (file.text === '') return <StatusText>{ENVIRONMENT_VIEW_WORDS.emptyFile}</StatusText>;
  return <TextLines text={file.text} label="檔案內容" Line={NumberedLine} />;
}

/**
 * The number cannot be selected, so copying lines takes only their text.
 */
function NumberedLine({ line, number }: LineProps) {
  return (
    <div data-test="file-line" className="h-5 pr-3">
      <span className="inline-block w-14 pr-3 text-right text-muted select-none">{number}</span>
      <LineText line={line} />
    </div>
  );
}
