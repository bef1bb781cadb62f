/*
 * Draws a label around a visually hidden file input, so that a press anywhere on it opens the file
 * chooser of the browser. It keeps no state: the file goes out through `onPick`, and the name to
 * show comes back as a prop.
 */
import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Icon } from '@velmora/ui/button/icon';

export interface FilePickProps {
  /** Empty if no file is chosen. */
  fileName: string;
  onPick: (file: File) => void;
}

export const FilePick = ({ fileName, onPick }: FilePickProps) => (
  <label
    className={cn(
      'flex shrink-0 cursor-pointer items-center gap-2 rounded-md border border-dashed border-edge p-3 text-sm',
      'transition-colors hover:border-ink',
      'has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-primary',
    )}
  >
    <Icon name="upload" className="text-muted" />
    <span className="truncate">{toVisibleText(fileName) || '選一個 JSON 檔'}</span>
    <input
      type="file"
      accept="application/json,.json"
      className="sr-only"
      onChange={({ currentTarget }) => {
        // Must be read before the reset below, which also empties the list of files.
        const file = currentTarget.files?.[0];
        // Otherwise picking the same file again would not count as a change.
        currentTarget.value = '';
        if (file) onPick(file);
      }}
    />
  </label>
);
