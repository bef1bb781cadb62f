/*
 * Drives two windows through 60 random steps on one stored row and fails if a typed value is
 * neither in the site's table nor named in a warning. The seed picks the steps, the cards, the
 * values and the network trouble. Each window keeps its own dialog, warnings and record of unsaved
 * changes, and both write to the same site. A dialog that is left goes on saving while later steps
 * run, so some checks wait until the end.
 */
import { rowEndpoints, ROWS_PATH } from '@velmora/core/custom-data/row/row-endpoints';
import { openRowBox, type RowBox } from '@velmora/test-kit/custom-data/open-row-box';
import { openSite } from '@velmora/test-kit/site/open-site';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import { expect, test } from 'vitest';
import { createUnsavedRows } from '../unsaved-rows/unsaved-rows';

const CARDS = ['標題', '備註', '網址', '定價', '電話'] as const;
type Card = (typeof CARDS)[number];

test.each([1, 2, 110])(
  'two windows that do random steps never lose anything without a warning (seed %i)',
  async (seed) => {
    const { site, http } = await openSite();
    const { tableId, fieldIds, rowIds } = site.services.customData.makeTable({
      name: '書',
      fields: {
        備註: { type: 'string' },
        網址: { type: 'url' },
        定價: { type: 'number' },
        電話: { type: 'phone' },
      },
      rows: [{ title: '潮間帶' }],
    });
    const rowId = rowIds[0]!;
    const random = seededNumbers(seed);
    const pick = <Item>(items: readonly Item[]) => items[random(items.length)]!;
    const path = `${ROWS_PATH}/*`;
    // Reads the site's table directly, so a disturbed request cannot distort what the check sees.
    const stored = (card: Card) => {
      const { title, values } = site.tables.customRows.get(rowId)!;
      return card === '標題' ? title : values[fieldIds[card]!]?.[0];
    };

    function openWindow(cards: readonly Card[]) {
      /** For each card, the last value that was typed, and the number of warnings before. */
      const typed = new Map<Card, { value: unknown; warned: number }>();
      const warnings: string[] = [];
      const leaving: Promise<unknown>[] = [];
      let box: RowBox | null = null;
      const unsaved = createUnsavedRows();

      // Counts only warnings that came after the last typing. If 2 warnings existed when a card
      // was typed in, the search starts at the third, because the first two were about older
      // values.
      const wasTold = (card: Card) =>
        warnings.slice(typed.get(card)!.warned).some((words) => words.includes(card));
      /**
       * The cards that were edited in the open dialog. Others may still be saved by the previous dialog, so they are
       * not checked.
       */
      const typedHere = new Set<Card>();
      const checkSaved = (typedCards: Iterable<Card>) => {
        for (const card of typedCards)
          if (!wasTold(card)) expect([card, stored(card)]).toEqual([card, typed.get(card)!.value]);
      };
      const closeBox = () => {
        // The sending is not awaited here, so the next dialog can open while this one is still
        // saving. `end` awaits the collected promises.
        leaving.push(box!.modal.sendLastChanges());
        box = null;
        typedHere.clear();
      };

      const steps = {
        async open() {
          box ??= await openRowBox({
            http,
            tableId,
            rowId,
            unsaved,
            warn: (words) => warnings.push(words),
          });
        },
        async type() {
          const card = pick(cards);
          const value = { 標題: `書 ${random(99)}`, 備註: `字 ${random(99)}`, 定價: random(999) }[
            card as string
          ];
          // 網址 and 電話 are not in the record above and get their value here. `??` matters for 定價: a
          // random price of 0 is kept, where `||` would replace it.
          const words =
            value ?? pick(card === '網址' ? ['https://a.example/', '不是網址'] : ['0212345678', 'x']);
          typedHere.add(card);
          typed.set(card, { value: words, warned: warnings.length });
          if (card === '標題') box!.modal.saves.title.type(String(words));
          else box!.modal.fields.change(fieldIds[card]!, words);
        },
        wait: () => box!.timers.pass(pick([300, 900])),
        async send() {
          await box!.modal.saves.flushEverything();
        },
        async close() {
          await box!.modal.close.requestClose();
          // A request to close may leave the dialog open, for instance after a failed save. The
          // window then keeps the same box for its next step.
          if (box!.page.closes > 0) closeBox();
        },
        async back() {
          closeBox();
        },
      };
      return {
        async step() {
          if (!box) await steps.open();
          // Repeated names are weights: 3 of 8 picks type, 2 wait, and send, close and back get 1
          // each.
          await steps[pick(['type', 'type', 'type', 'wait', 'wait', 'send', 'close', 'back'] as const)]();
          // The hint promises that all is stored, so it is compared with the site at once.
          if (box?.hint() === 'saved') checkSaved(typedHere);
        },
        async end() {
          if (box) closeBox();
          await Promise.all(leaving);
          checkSaved(typed.keys());
        },
      };
    }

    // The two lists share no card. A value that differs at the end can therefore not be excused by
    // the other window's typing.
    const windows = [openWindow(['標題', '備註', '網址']), openWindow(['定價', '電話'])];
    for (let step = 0; step < 60; step++) {
      if (random(3) === 0) {
        const trouble = [{ lateMs: 40 }, { cut: true }, { loseResponse: true }, { answer: { status: 503 } }];
        site.disturb({ method: rowEndpoints.update.method, path, times: 1, ...pick(trouble) });
      }
      await pick(windows).step();
    }
    for (const window of windows) await window.end();
  },
);
