import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import DocumentApp from '@velmora/app-document/document-app';

const button = (name: string) => page.getByRole('button', { name, exact: true });

interface Case {
  app: OpenAppOptions['app'];
  at: string;
  seed: OpenAppOptions['seed'];
  /** Does everything up to the click that starts the slow request. */
  press(): Promise<unknown>;
  request: { method: string; path: string };
  /** The message if the person has already opened another app, with a button that opens the result. */
  offer: string;
  leadsTo: RegExp;
}

const CASES: Record<string, Case> = {
  '還原 of a page': {
    app: DocumentApp,
    at: '/document',
    seed: ['document'],
    async press() {
      await page.getByRole('button', { name: /^已刪除/ }).click();
      await page.getByTestId('sidebar-trash').getByRole('button', { name: '還原' }).first().click();
    },
    request: pageEndpoints.restore,
    offer: '已還原頁面',
    leadsTo: /^\/document\/./,
  },
};

/** The next app, in which the person is already writing when the site responds. */
const Notes = () => <textarea aria-label="筆記" />;

test.each(Object.entries(CASES))(
  '%s does not navigate if the person has already opened another app',
  async (_name, { press, request, ...each }) => {
    const { site, path } = await openApp({ ...each, apps: { calendar: Notes } });
    const held = await site.hold(request);
    await press();
    await held.arrived();
    await page.getByRole('link', { name: '行事曆' }).click();
    await page.getByLabelText('筆記').click();
    await userEvent.keyboard('下一件');
    await held.release();

    await expect.element(page.getByText(each.offer)).toBeVisible();
    await userEvent.keyboard('事');
    await expect.element(page.getByLabelText('筆記')).toHaveValue('下一件事');
    expect(path()).toBe('/calendar');
    await button('開啟').click();
    await expect.poll(path).toMatch(each.leadsTo);
  },
);
