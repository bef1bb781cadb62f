import type { DesktopShell, ShellWindow } from '../desktop-shell/desktop-shell';

/**
 * A page takes a file for saved once its download has begun, so the person hears here of a full disk or a lost
 * connection. Downloads that fail while the box is open share the next one.
 */
export function tellFailedDownloads(
  { program, boxes }: Pick<DesktopShell, 'program' | 'boxes'>,
  windowInUse: () => ShellWindow | undefined,
): void {
  let names: string[] = [];
  let isTelling = false;

  const tell = async () => {
    isTelling = true;
    while (names.length > 0) {
      const [first, ...others] = names;
      names = [];
      await boxes.message(windowInUse() ?? null, {
        type: 'warning',
        title: '下載',
        message: others.length > 0 ? `${others.length + 1} 個檔案沒有下載完成` : `「${first}」沒有下載完成`,
        detail: '請確認磁碟還有空間、網路已連線，再下載一次。',
        buttons: ['確定'],
        noLink: true,
      });
    }
    isTelling = false;
  };

  program.onDownloadFailed((name) => {
    names.push(name);
    if (!isTelling) void tell();
  });
}
