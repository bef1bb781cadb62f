import type { Page } from 'playwright-core';

/** Something on the screen that a person could press. */
export interface Control {
  /** Its role and its words. */
  name: string;
  takesText: boolean;
  /** Where the mouse reaches it. */
  x: number;
  y: number;
}

/** These would end the walk: they sign the person out or delete what they work in. */
export const LEFT_ALONE = /登出|撤銷|刪除帳號|離開專案/;

/** The controls that nothing covers. Those of the rail and the title bar are left out, since they leave the app. */
export async function controlsOnScreen(page: Page): Promise<Control[]> {
  const controls = await page.evaluate(() => {
    const focusable = '[tabindex="0"]:not([role=tablist], [role=radiogroup])';
    const pressable = `a[href], button, input, textarea, select, [contenteditable=true], [role=menuitem], [role=option], [role=gridcell]`;
    const textBox =
      'input:not([type=checkbox], [type=radio], [type=range]), textarea, [contenteditable=true]';
    const elements = document.querySelectorAll<HTMLElement>(`${pressable}, ${focusable}`);
    return [...elements].flatMap((element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      const middle = { x: Math.round(x + width / 2), y: Math.round(y + Math.min(height / 2, 200)) };
      const isReached = element.contains(document.elementFromPoint(middle.x, middle.y));
      const isOfTheWindow = element.closest('[data-test=title-bar], [aria-label=工作區導覽]') !== null;
      if (!isReached || isOfTheWindow || element.matches(':disabled, [aria-disabled=true]')) return [];

      const takesText = element.matches(textBox);
      const label = element instanceof HTMLInputElement ? element.labels?.[0]?.innerText : undefined;
      const words = element.ariaLabel || element.getAttribute('placeholder') || label;
      const shown = (words || (takesText ? '' : element.innerText)).replace(/\s+/g, ' ').trim().slice(0, 40);
      const role = element.role ?? element.tagName.toLowerCase();
      return [{ name: `${role} "${shown}"`, takesText, ...middle }];
    });
  });
  return controls.filter(({ name }) => !LEFT_ALONE.test(name));
}
