import { page, server } from 'vitest/browser';

/**
 * Writes the test's page to `.pictures`, light and dark. It is for looking at a state that `npm run picture`
 * cannot reach: take the call out again afterwards.
 */
export async function takePicture(name: string): Promise<void> {
  const { classList } = document.documentElement;
  const wasDark = classList.contains('dark');
  for (const dark of [false, true]) {
    classList.toggle('dark', dark);
    const path = `${server.config.root}/.pictures/${name}${dark ? '-dark' : ''}.png`;
    await page.screenshot({ path, animations: 'disabled' });
  }
  classList.toggle('dark', wasDark);
}
