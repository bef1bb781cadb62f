/*
 * Builds the Help Menu of a window, with its links to the site and two items that answer in a
 * dialog. The code keeps no state of its own: the window, the clipboard and the updater are
 * reached through the functions in the given parts. A check for updates passes the updater's
 * answer to a dialog made for that kind of answer, and the index of the pressed button then
 * decides whether the program restarts.
 */
import { ABOUT_PAGES } from '@velmora/core/settings/about-links';
import { BUILD_NUMBER } from '../../shared/build-number';
import { UPDATE_TEXTS } from '../../shared/update-texts';
import type { MenuItem, MessageBoxOptions, ShellProgram } from '../desktop-shell/desktop-shell';
import type { OpenOutside } from '../open-outside';
import type { DesktopUpdate, UpdateCheck } from '../updates/desktop-updates';
import type { MenuTemplate } from './menu-templates';

export interface HelpParts {
  readonly siteAddress: string;
  readonly openOutside: OpenOutside;
  /**
   * Called again at each use instead of being kept, so an item that was built earlier still works
   * with the updater that is current when it is clicked.
   */
  updates(): DesktopUpdate;
  /** Shows a dialog over the window to which the menu belongs. Returns the index of the pressed button. */
  showMessageBox(options: MessageBoxOptions): Promise<number>;
  readonly aboutDetails: string;
  copy(text: string): void;
}

export function helpMenuTemplate(parts: HelpParts): MenuTemplate {
  const { siteAddress, openOutside } = parts;
  return [
    ...ABOUT_PAGES.map(({ label, path }): MenuItem => ({
      label,
      click: () => openOutside(`${siteAddress}${path}`),
    })),
    { type: 'separator' },
    checkForUpdatesItem(parts),
    aboutItem(parts),
  ];
}

export function aboutItem({ showMessageBox, aboutDetails, copy }: HelpParts): MenuItem {
  const show = async () => {
    const pressed = await showMessageBox({
      type: 'info',
      title: '關於 Velmora',
      message: 'Velmora',
      detail: aboutDetails,
      buttons: ['確定', '複製'],
      defaultId: 0,
      cancelId: 0,
      noLink: true,
    });
    // Index 1 is 複製. Dismissing the box gives the `cancelId` 0, the same as 確定, so nothing is
    // copied then.
    if (pressed === 1) copy(aboutDetails);
  };
  return { label: '關於 Velmora', click: () => void show() };
}

/**
 * A platform without an entry is reported as Linux, so `freebsd` with system version 1 gives
 * `作業系統：Linux 1`.
 */
const SYSTEM_NAMES: Readonly<Record<string, string>> = { win32: 'Windows', darwin: 'macOS' };

/** The details that a person should send with a request for support. */
export function aboutDetailsOf(program: ShellProgram, siteAddress: string): string {
  const { version, shell, browserEngine, platform, systemVersion } = program;
  return [
    `版本：${version}`,
    `建置編號：${BUILD_NUMBER}`,
    `網站：${siteAddress}`,
    `${shell.name}：${shell.version}`,
    `${browserEngine.name}：${browserEngine.version}`,
    `作業系統：${SYSTEM_NAMES[platform] ?? 'Linux'} ${systemVersion}`,
  ].join('\n');
}

export function checkForUpdatesItem({
  updates,
  showMessageBox,
}: Pick<HelpParts, 'updates' | 'showMessageBox'>): MenuItem {
  const check = async () => {
    const answer = await updates().checkNow();
    const pressed = await showMessageBox(updateCheckBox(answer));
    if (restartsOn(answer, pressed)) updates().restartNow();
  };
  // `canCheck` is read once, while the template is built. A menu that stays in place, as the macOS
  // Menu Bar does, must be built again to show a change.
  return { label: '檢查更新', enabled: updates().canCheck, click: () => void check() };
}

export function updateCheckBox(answer: UpdateCheck): MessageBoxOptions {
  const box = { type: 'info', title: '檢查更新', noLink: true } as const;
  switch (answer.kind) {
    case 'latest':
      return { ...box, message: '已是最新版本', buttons: ['確定'] };
    case 'downloading': {
      const { comingTitle, comingDetail } = UPDATE_TEXTS[answer.way];
      return { ...box, message: comingTitle(answer.version), detail: comingDetail, buttons: ['確定'] };
    }
    case 'ready': {
      const { readyTitle, readyDetail } = UPDATE_TEXTS[answer.update.way];
      const buttons = ['立即重新啟動', '稍後'];
      // The order of the buttons matters: `restartsOn` takes index 0 as consent, and dismissing
      // the box counts as 稍後.
      return { ...box, message: readyTitle, detail: readyDetail, buttons, defaultId: 0, cancelId: 1 };
    }
    case 'failed':
      // `type` must follow the spread, or the `info` of `box` would replace the warning.
      return {
        ...box,
        type: 'warning',
        message: '無法檢查更新',
        detail: '請確認網路連線後再試一次。',
        buttons: ['確定'],
      };
  }
}

/**
 * The kind is checked too, because 確定 in the other boxes also has index 0.
 */
export const restartsOn = (answer: UpdateCheck, pressed: number) => answer.kind === 'ready' && pressed === 0;
