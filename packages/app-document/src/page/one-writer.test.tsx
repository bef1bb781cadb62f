import { firstPause } from '@velmora/core/http/retry-pauses';
import { openDocuments } from '@velmora/test-kit/document/open-documents';
import { passTime } from '@velmora/test-kit/pass-time';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import { setOnline } from '@velmora/test-kit/set-online';
import { SEEDED_PAGES as pages } from '@velmora/test-kit/site/document';
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import DocumentApp from '../document-app';

/** `VITE_WRITER_SEEDS=1,2,3` with `VITE_WRITER_STEPS=40` tries other and longer series. */
const { VITE_WRITER_SEEDS = '2,9', VITE_WRITER_STEPS = '14' } = import.meta.env as Record<string, string>;

const press = userEvent.keyboard;
/** ArrowUp alone would lead from the first line into the title. */
const MOVES = [
  '{Control>}{Home}{/Control}{End}',
  '{ArrowDown}{End}',
  '{Home}',
  '{End}',
  '{Control>}{End}{/Control}',
  '{Enter}',
];

/**
 * Content as it is copied from a spreadsheet, a web page, a mail, Word and a text file. It has a word in each place
 * where one could get lost.
 */
const PASTES: ((word: () => string) => { html: string; text?: string })[] = [
  (word) => ({ html: `<table><tr><td>${word()}</td></tr></table>` }),
  (word) => ({
    html: `<table><tr><td>${word()}</td><td>${word()}</td></tr><tr><td>${word()}</td><td></td></tr></table>`,
  }),
  (word) => ({ html: `<h2>${word()}</h2><p>${word()}<br>${word()}</p><ul><li>${word()}</li></ul><hr>` }),
  (word) => ({
    html: `<table role="presentation"><tr><td><table><tr><td>${word()}</td></tr><tr><td><p>${word()}</p></td></tr></table></td></tr></table>`,
  }),
  (word) => ({
    html: `<p class="MsoListParagraph" style="mso-list:l0 level1 lfo1"><span style="mso-list:Ignore">1.</span>${word()}</p><p class="MsoNormal">${word()}</p>`,
  }),
  (word) => ({ html: '', text: `- ${word()}\n- ${word()}\n\n> ${word()}` }),
];

test.each(VITE_WRITER_SEEDS.split(',').map(Number))(
  'a person who pastes, undoes and moves child pages while the connection has gaps keeps every word once: series %i',
  async (seed) => {
    const quickPause = firstPause.ms;
    firstPause.ms = 250;
    onTestFinished(() => void (firstPause.ms = quickPause));
    const below = seededNumbers(seed);
    const { site, column, body, switchToEdit, goTo, titleBox } = await openDocuments(DocumentApp, {
      open: 'notes',
    });
    await expect.element(column).toHaveTextContent('讀書會');
    await switchToEdit();
    await column.getByText('讀書會').click();

    const words: string[] = [];
    function word(): string {
      words.push(`w${seed}x${words.length}y`);
      return words.at(-1)!;
    }
    const notOnceIn = (text: string) => words.filter((each) => text.split(each).length !== 2);
    const shown = () => [...body()!.children].map((block) => (block as HTMLElement).innerText);
    // The names of child pages are left out, because they appear a moment after their link was pasted.
    const letters = () =>
      shown()
        .join('')
        .replace(/\s|Untitled|想讀的書/g, '');
    function fire(type: string, clipboardData = new DataTransfer()): DataTransfer {
      body()!.dispatchEvent(new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true }));
      return clipboardData;
    }

    const steps = {
      write: () => press(`${word()} `),
      move: () => press(MOVES[below(MOVES.length)]!),
      async paste() {
        const { html, text = 'x' } = PASTES[below(PASTES.length)]!(word);
        const data = new DataTransfer();
        if (html) data.setData('text/html', html);
        data.setData('text/plain', text);
        fire('paste', data);
        await press(`${word()} `);
      },
      async undoAndRedo() {
        const before = letters();
        const count = 1 + below(3);
        for (let done = 0; done < count; done++) await press('{Control>}z{/Control}');
        for (let done = 0; done < count; done++) await press('{Control>}y{/Control}');
        expect(letters()).toBe(before);
      },
      async moveChildPage() {
        const line = body()!.querySelector('.document-page-link')?.closest('p');
        if (!line) return;
        let data = new DataTransfer();
        // The editor reads a selection a moment later, and until then it has nothing to cut. If an arrow key was pressed
        // just before, the editor may also set its own selection again, so the line is selected before each try.
        await expect
          .poll(() => {
            getSelection()!.setBaseAndExtent(line, 0, line, line.childNodes.length);
            return (data = fire('cut')).types;
          })
          .toContain('text/html');
        await press(MOVES[below(MOVES.length)]!);
        fire('paste', data);
      },
      async gap() {
        setOnline(false);
        await press(`${word()} `);
        await passTime([300, 3000, 20_000][below(3)]!);
        setOnline(true);
        await press(`${word()} `);
      },
    };
    const names = Object.keys(steps) as (keyof typeof steps)[];
    const done: string[] = [];
    while (done.length < Number(VITE_WRITER_STEPS)) {
      const name = names[below(names.length)]!;
      done.push(name);
      await steps[name]();
      expect(notOnceIn(body()!.innerText), `${done.join(' ')}\n${shown().join('\n')}`).toEqual([]);
    }

    const last = shown();
    // The site reads the body from the same updates as another window.
    const atSite = async () => (await site.services.pages.lines(pages.notes)).join('\n');
    await expect.poll(async () => notOnceIn(await atSite())).toEqual([]);
    await goTo('plants');
    await expect.element(titleBox).toHaveValue('植栽養護筆記');
    await goTo('notes');
    await expect.poll(() => body() && shown()).toEqual(last);
    expect((await site.tables.document_pages.get(pages.reading))?.deleted_at).toBeFalsy();
  },
);
