import type { DesktopShell, MessageBoxOptions, ShellWindow } from '../desktop-shell/desktop-shell';

/**
 * Tells the person about downloads that failed, for example because of a full disk or a lost connection. A page
 * cannot do that, because it only knows that its download has begun. Downloads that fail while the dialog is open are
 * listed together in the next one.
 */
export function tellFailedDownloads(
  { program, boxes }: Pick<DesktopShell, 'program' | 'boxes'>,
  windowInUse: () => ShellWindow | undefined,
): void {
  let names: string[] = [];
  let isTelling = false;

  const tell = async () => {
    isTelling = true;
    try {
      while (names.length > 0) {
        const failed = names;
        names = [];
        await boxes.message(windowInUse() ?? null, boxFor(failed));
      }
    } catch (error) {
      console.warn('The message about a failed download was not shown.', error);
    } finally {
      isTelling = false;
    }
  };

  program.onDownloadFailed((name) => {
    names.push(name);
    if (!isTelling) void tell();
  });
}

const boxFor = (names: readonly string[]): MessageBoxOptions => ({
  type: 'warning',
  title: '下載',
  message: names.length > 1 ? `${names.length} 個檔案沒有下載完成` : `「${names[0]}」沒有下載完成`,
  detail: '請確認磁碟還有空間、網路已連線，再下載一次。',
  buttons: ['確定'],
  noLink: true,
});
