import { page as screen } from 'vitest/browser';
import { expectBriefly } from '../expect-briefly';

export const button = (name: string) => screen.getByRole('button', { name, exact: true });

/** The open page's own body, not that of a History Record. */
export const pageBody = () =>
  screen.getByRole('main', { includeHidden: true }).getByRole('textbox', { includeHidden: true }).last();

/** Opens the 「⋯」 menu and chooses a row. If the row is a switch, the menu stays open. */
export async function chooseInMenu(label: string): Promise<void> {
  await button('more').click();
  await screen.getByRole('menu').getByText(label, { exact: true }).click();
}

/** Expects the message line of the open page to say this after `act`. */
export const expectNotice = (words: string, act: () => Promise<unknown>) =>
  expectBriefly(screen.getByTestId('page-notice').filter({ hasText: words }), act);
