import { isRecord } from '../../shared/is-record';
import type { TaskbarCount } from '../../shared/taskbar-count';
import type { ShellProgram, ShellWindow } from '../desktop-shell/desktop-shell';

export interface TaskbarCountShower {
  /** Shows a page's Taskbar Count. An invalid value is ignored. */
  show(value: unknown): void;
  /** Shows the current count on a window that was opened later. */
  showOn(window: ShellWindow): void;
}

export interface TaskbarCountParts {
  readonly program: Pick<ShellProgram, 'platform' | 'pictureOf' | 'setBadgeCount' | 'mac'>;
  windows(): readonly ShellWindow[];
}

type Show = (shown: TaskbarCount, windows: readonly ShellWindow[]) => void;

/** On Windows, each window has its own taskbar button. On other systems, the count belongs to the program. */
export function createTaskbarCount({ program, windows }: TaskbarCountParts): TaskbarCountShower {
  const overTheButtons: Show = ({ label, image }, buttons) => {
    const picture = label != null && image != null ? program.pictureOf(image) : null;
    for (const window of buttons) window.setOverlay(picture, picture ? `${label} 則未讀訊息` : '');
  };
  const showByPlatform: Record<string, Show> = {
    win32: overTheButtons,
    darwin: ({ label }) => program.mac?.setDockBadge(label ?? ''),
  };
  const show = showByPlatform[program.platform] ?? (({ count }) => program.setBadgeCount(count));
  let last: TaskbarCount | undefined;

  return {
    show(value) {
      if (!isTaskbarCountShown(value)) return;
      last = value;
      show(value, windows());
    },
    showOn(window) {
      if (last && show === overTheButtons) show(last, [window]);
    },
  };
}

export function isTaskbarCountShown(value: unknown): value is TaskbarCount {
  if (!isRecord(value)) return false;
  const { count, label, image } = value;
  return (
    Number.isSafeInteger(count) &&
    Number(count) >= 0 &&
    (label == null || typeof label === 'string') &&
    (image == null || (typeof image === 'string' && image.startsWith('data:image/png;')))
  );
}
