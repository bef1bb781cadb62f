import { setTimeout as pause } from 'node:timers/promises';
import * as Y from 'yjs';
import { pageBody } from '../practice-site/src/features/document/body/stored-body';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { mediansOf, type Figure } from './kit/figure';
import { timeUntil } from './kit/marks';
import { openProgram } from './kit/open-program';

const UPDATES = 10_000;
const UPDATES_OF_A_PARAGRAPH = 20;
const LAST_WORDS = '全文完';
/** A pause for the work that follows the opening of a page, which would slow the next measurement. */
const SETTLE_MS = 1000;

/** Opens a page whose log holds 10,000 updates, and the same body in one update, in the built program. */
export default async function benchDocumentLog(): Promise<Figure[]> {
  const site = await startPracticeSite({ seeds: [] });
  const log = typedLog();
  const { pages } = site.services;
  pages.make({ personId: 'lin', title: '短頁', body: ['短短一行'] });
  for (const [title, updates] of [
    ['長紀錄', log],
    ['一筆紀錄', [Y.mergeUpdates(log)]],
  ] as const) {
    const id = pages.make({ personId: 'lin', title });
    for (const update of updates) pageBody.append(site, id, Buffer.from(update).toString('base64'));
  }

  const program = await openProgram({ site });
  const { page } = program;
  const press = (title: string) =>
    page.getByRole('navigation', { name: '文件列表' }).getByText(title, { exact: true }).click();

  const open = (title: string) => async () => {
    await press('短頁');
    await page.getByText('短短一行').waitFor();
    await pause(SETTLE_MS);
    return timeUntil(page, { selector: '.ProseMirror', text: LAST_WORDS }, () => press(title));
  };

  try {
    await page.getByRole('link', { name: '文檔', exact: true }).click();
    const ms = await mediansOf({ one: open('一筆紀錄'), many: open('長紀錄') }, 7);
    const against: Figure = { name: 'opening a body in one update', value: ms.one, unit: 'ms' };
    return [
      against,
      { name: 'opening a body in 10,000 updates', value: ms.many, unit: 'ms', against, most: 3 },
    ];
  } finally {
    await program.close();
    await site.close();
  }
}

/** Returns the updates of a page in which somebody types a few characters at a time. */
function typedLog(): Uint8Array[] {
  const doc = new Y.Doc();
  const log: Uint8Array[] = [];
  doc.on('update', (update: Uint8Array) => log.push(update));
  let words = new Y.XmlText();

  for (let index = 0; index < UPDATES; index++) {
    doc.transact(() => {
      if (index % UPDATES_OF_A_PARAGRAPH === 0) {
        const paragraph = new Y.XmlElement('paragraph');
        doc.getXmlFragment('default').push([paragraph]);
        paragraph.push([(words = new Y.XmlText())]);
      }
      words.insert(words.length, index === UPDATES - 1 ? LAST_WORDS : '寫幾個字');
    });
  }
  return log;
}
