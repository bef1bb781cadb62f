/*
 * Builds the body of the handbook's root page, and stores the two files that the body shows. The
 * files come first, because the image and file blocks need the paths of stored files. Each call
 * stores files again, so call it once for a site.
 */
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { Site } from '../../../kit/site';
import {
  bullets,
  codeBlock,
  doc,
  heading,
  link,
  marked,
  numbered,
  pageLink,
  paragraph,
  quote,
  table,
  tasks,
} from '../../../shared/live-body/blocks';
import { pathOfFile } from '../../../shared/live-body/body-files';
import { pdfOf } from '../../asset/sample-files';
import { DRAWINGS, storeDrawing } from '../../conversation/seed/seed-files';
import { SEEDED_PAGES } from './seeded-pages';

/** The handbook's first page, with every kind of block and mark. */
export function handbookBody(site: Site): BodyDoc {
  // These ids are constants, so the links below can be written before any of the chapters exists.
  const { opening, stock, returns, wages } = SEEDED_PAGES;
  const picture = storeDrawing(site, '新書平台.svg', DRAWINGS.bookshelf);
  // The file block below takes its name, size and type from this stored file, so they cannot drift
  // apart from it.
  const form = site.files.put(pdfOf('Order form'), { name: '客訂單.pdf', type: 'application/pdf' });

  // Block types without an imported helper are written as plain nodes. An array inside `bullets`
  // nests a list under its item, and `tasks` maps each label to whether it is ticked. The links
  // near the end name only the direct chapters, in the order in which they are planted; 盤點 is
  // reached through 進貨與退書.
  return doc(
    paragraph(
      '歡迎來到港邊書店。第一週不用急著記住每一本書的位置，先跟著夥伴站櫃檯、理書架。這本手冊由大家一起寫，',
      marked('看到過時的地方就直接改', 'bold'),
      '。',
    ),
    quote('客人說「隨便看看」的時候，就真的讓他隨便看看。'),
    heading(2, '第一週'),
    tasks({ 認得六個書區與各區的負責人: true, 會用收銀機結帳與開發票: true, 獨立開店與關店各一次: false }),
    paragraph('每天的例行工作寫在 ', pageLink(opening), '，遇到沒寫到的事，先問當班的店長。'),
    table(
      ['班別', '時間', '主要工作'],
      ['早班', '10:30–16:00', '開店、點貨、上新書'],
      ['晚班', '15:30–21:30', '理架、客訂通知、關店'],
    ),
    { type: 'horizontalRule' },
    { type: 'tableOfContents' },
    heading(1, '店裡的日常'),
    heading(2, '書架'),
    {
      type: 'image',
      attrs: { src: pathOfFile(site, picture.id), alt: '入口的新書平台', width: 420, align: 'left' },
    },
    bullets(
      ['新書平台每週四換一次', bullets('封面朝外，同一本最多疊五冊', '撤下來的書回到原本的書區')],
      '海洋與地方誌是我們的招牌，缺書當天就補訂',
    ),
    heading(2, '櫃檯'),
    heading(3, '客人要訂書'),
    numbered('查庫存，也看看倉庫的待上架區', '填客訂單，留下姓名與電話', '到貨當天通知，保留十四天'),
    {
      type: 'fileBlock',
      attrs: { href: pathOfFile(site, form.id), name: form.name, size: String(form.size), mime: form.type },
    },
    heading(3, '結帳'),
    paragraph(
      '畫面停在 ',
      marked('SYNC_PENDING', 'code'),
      ' 時',
      marked('不要關機', 'underline'),
      '，等它自己送完。會員折扣是',
      marked('九五折', 'strike'),
      '九折，',
      marked('獨立出版品', 'italic'),
      '不打折。收銀機是這樣算的：',
    ),
    codeBlock(
      'js',
      '// 折扣後的零頭一律捨去',
      'const discount = member && !book.independent ? 0.9 : 1;',
      'const total = Math.floor(book.price * discount);',
    ),
    paragraph('發票的問題可以查', link('電子發票說明', 'https://example.com/invoice'), '。'),
    {
      type: 'bookmark',
      attrs: {
        href: 'https://example.com/bookselling',
        title: '小書店的選書與陳列',
        description: '從一張平台開始，談怎麼讓客人遇見他原本沒有要找的那本書。',
        site: 'example.com',
      },
    },
    heading(1, '其他章節'),
    ...[opening, stock, returns, wages].map((id) => paragraph(pageLink(id))),
    paragraph(),
  );
}
