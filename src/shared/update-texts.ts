import type { UpdateWay } from './ready-update';

export interface UpdateTexts {
  comingTitle(version: string): string;
  readonly comingDetail: string;
  readonly readyTitle: string;
  readonly readyDetail: string;
  /** The tooltip of the Title Bar's button that restarts the program. */
  readonly restartTooltip: string;
}

export const UPDATE_TEXTS: Readonly<Record<UpdateWay, UpdateTexts>> = {
  prepared: {
    comingTitle: (version) => `正在下載新版本 ${version}`,
    comingDetail: '準備好之後會通知你，你可以繼續工作。',
    readyTitle: '新版本已準備好',
    readyDetail: '重新啟動就會換成新版本。稍後再說也可以，下次開啟 Velmora 時就是新版本。',
    restartTooltip: '重新啟動，換成新版本',
  },
  'install-at-close': {
    comingTitle: (version) => `正在下載新版本 ${version}`,
    comingDetail: '下載完成後會通知你，你可以繼續工作。',
    readyTitle: '新版本已下載完成',
    readyDetail: '重新啟動時會安裝新版本，需要一點時間。稍後再說也可以，關閉 Velmora 時會自動安裝。',
    restartTooltip: '重新啟動並安裝新版本',
  },
};
