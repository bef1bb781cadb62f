/*
 * Opens screens on a practice site that leaves out everything it may omit from its responses, and
 * checks that they still work. Each entry of `SCREENS` gives the app to open, the controls to
 * press in order and the words that must then be visible, and one test runs them all.
 */
import BoardApp from '@velmora/app-board/board-app';
import DatasetApp from '@velmora/app-dataset/dataset-app';
import WorkflowApp from '@velmora/app-workflow/workflow-app';
import { expect, test } from 'vitest';
import {
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { SEEDED_WORKFLOWS } from '../site/workflow';
import { openApp, type OpenAppOptions } from './open-app';

interface Screen extends Pick<OpenAppOptions, 'app' | 'at' | 'seed' | 'data'> {
  /** Pressed one after the other: buttons, tabs and rows of menus. */
  press: string[];
  /**
   * Matched as whole texts, and all of them have to be visible after the last press.
   */
  shows: string[];
}

/**
 * An import that has finished, for the books table whose settings the test opens. The screen is
 * expected to show it as 已完成.
 */
const IMPORT = {
  id: 'import',
  tableId: SEEDED_TABLES.books,
  personId: 'lin',
  view: null,
  status: 'finished' as const,
  fileId: '',
  settings: null,
  startedAt: '2026-07-15T02:00:00Z',
  counts: { rows: 3, options: 0 },
  warnings: [],
  failure: null,
};

const SCREENS: Record<string, Screen> = {
  "the owner's menu of a workflow": {
    app: WorkflowApp,
    at: `/workflow/${SEEDED_WORKFLOWS.orders}`,
    seed: ['workflow'],
    press: ['更多'],
    shows: ['版本紀錄', '複製測試網址', '刪除'],
  },
  'the settings of a workflow and its project': {
    app: WorkflowApp,
    at: `/workflow/${SEEDED_WORKFLOWS.orders}`,
    seed: ['workflow'],
    press: ['更多', '工作流設定'],
    shows: ['專案的工作流設定', '儲存專案設定'],
  },
  'recent imports': {
    app: DatasetApp,
    at: `/dataset/${SEEDED_VIEWS.allBooks}`,
    seed: ['customData'],
    data: { tableImports: [IMPORT] },
    press: ['資料集設定', '匯入匯出'],
    shows: ['最近的匯入', '已完成'],
  },
  "a field's own permissions": {
    app: BoardApp,
    at: `/board/${SEEDED_VIEWS.picks}`,
    seed: ['customData'],
    press: ['看板設定', '欄位權限', '獨立設置欄位權限'],
    shows: ['自訂', '所有專案成員'],
  },
};

test.each(Object.entries(SCREENS))(
  '%s: a site that sends no more than it must is enough',
  async (_name, { press, shows, ...options }) => {
    const { screen } = await openApp({ ...options, leavesOut: 'everything' });
    for (const name of press) {
      const named = { name, exact: true };
      // An entry gives only a control's name, so the three roles are tried together. `first` is
      // needed because a click on a locator with several matches fails.
      const control = screen
        .getByRole('button', named)
        .or(screen.getByRole('tab', named))
        .or(screen.getByRole('menuitem', named));
      // The click waits for its control to appear, so a press can rely on a menu or dialog that
      // the one before it opens.
      await control.first().click();
    }
    for (const words of shows)
      await expect.element(screen.getByText(words, { exact: true }).first()).toBeVisible();
  },
);
