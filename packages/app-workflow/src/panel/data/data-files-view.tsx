/*
 * Draws the files of the items in sections, with a download button for each file and a small
 * picture for some image types. The files are grouped first, and their total number limits how
 * many lines are drawn; reaching the end of the list asks for more. Download errors are kept in
 * one place for the whole view and handed to the lines by file id, while each picture loads its
 * own preview and remembers its own failure.
 */
import { toVisibleText } from '@velmora/core/text/visible-text';
import {
  fileSectionsOf,
  firstFilesOf,
  type FilesByItem,
  type RunFileLine,
} from '@velmora/core/workflow/run/run-files';
import { useRunFileDownload } from '@velmora/hooks/workflow/run/run-file-downloads';
import { useRunFilePreview } from '@velmora/hooks/workflow/run/use-run-file-preview';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { useDrawnCount } from '@velmora/ui/form/use-drawn-count';
import { useId, useMemo, useState } from 'react';
import { DataListEnd } from './data-list-end';
import { DataNotice } from './data-notice';
import { DATA_TRUNCATED } from './data-pane-words';

export interface DataFilesViewProps {
  files: FilesByItem;
  truncated: boolean;
}

/** The files of the items. A search does not filter them. */
export function DataFilesView({ files, truncated }: DataFilesViewProps) {
  const sections = useMemo(() => fileSectionsOf(files), [files]);
  // Counts files and not sections: sections with 3 and 5 files give 8. The marker at the end of
  // the list is drawn only while fewer than this are shown.
  const count = sections.reduce((sum, section) => sum + section.files.length, 0);
  // Not all files are drawn at once, because the preview of each picture needs a request of its own.
  const { drawnCount, drawMore } = useDrawnCount(count);
  // Errors are looked up by the file's id, but React's key is the line's key. Two lines with the
  // same file therefore show the same error.
  const { errors, download } = useRunFileDownload();
  return (
    <div className="min-h-0 flex-1 overflow-auto">
      {truncated && <DataNotice>{DATA_TRUNCATED}</DataNotice>}
      {firstFilesOf(sections, drawnCount).map(({ number, label, files: lines }) => (
        <FileSection key={number} label={label}>
          {lines.map((line) => (
            <FileLine
              key={line.key}
              line={line}
              error={errors.get(line.id)}
              onDownload={() => void download(line)}
            />
          ))}
        </FileSection>
      ))}
      {drawnCount < count && <DataListEnd onReached={drawMore} batchKey={drawnCount} />}
    </div>
  );
}

function FileSection({ label, children }: { label: string; children: React.ReactNode }) {
  // Ties the section to its heading, which gives the region a name that screen readers and tests
  // can find.
  const id = useId();
  return (
    <section aria-labelledby={id} className="border-b border-line px-4 py-3">
      <h4 id={id} className="text-xs font-semibold text-muted">
        {label}
      </h4>
      <ul>{children}</ul>
    </section>
  );
}

interface FileLineProps {
  line: RunFileLine;
  error: string | undefined;
  onDownload: () => void;
}

function FileLine({ line: { id, key, fileName, mimeType, size }, error, onDownload }: FileLineProps) {
  return (
    <li className="py-2">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        {isPreviewablePicture(mimeType) && <PicturePreview fileId={id} />}
        <code className="rounded-sm bg-surface-press px-1.5 font-mono text-xs/5">{key}</code>
        <span className="min-w-0 flex-1 basis-32 break-words">{toVisibleText(fileName)}</span>
        <span className="text-xs text-muted">{mimeType}</span>
        <span className="text-xs text-muted">{size}</span>
        <Button variant="link" aria-label={`下載 ${fileName}`} onClick={onDownload}>
          下載
        </Button>
      </div>
      {error && (
        <StatusText tone="error" size="xs" role="alert" className="mt-1">
          {error}
        </StatusText>
      )}
    </li>
  );
}

const PICTURES = ['image/jpeg', 'image/png', 'image/gif', 'image/webp'];

/**
 * The whole type must match after lowercasing: "IMAGE/PNG" is accepted, but "image/svg+xml" or a
 * type with parameters after it is not. For those no preview is requested.
 */
export const isPreviewablePicture = (mimeType: string): boolean => PICTURES.includes(mimeType.toLowerCase());

/** A small picture beside its name. A grey area replaces one that cannot be shown. */
export function PicturePreview({ fileId }: { fileId: string }) {
  const address = useRunFilePreview(fileId);
  // Holds the address that failed and not just a flag. If the hook later returns another address,
  // the comparison below no longer matches and the new picture gets its own attempt.
  const [broken, setBroken] = useState<string>();
  // The placeholder has the same size as the picture, so the name beside it does not move when the
  // picture arrives or fails.
  if (address === undefined || address === broken)
    return <span aria-hidden className="size-10 shrink-0 rounded-md bg-surface-press" />;
  return (
    <img
      src={address}
      alt=""
      onError={() => setBroken(address)}
      className="size-10 shrink-0 rounded-md object-contain"
    />
  );
}
