/*
 * Opens a page of the built bench for each of the two editors and reports the median times of
 * opening the body and of typing in it. Each time of the content editor is set against the bare
 * one's, with a limit of 2 for opening and 1.6 for a keystroke.
 */
import { mediansOf, type Figure } from './kit/figure';
import type { EditorKind, EditorPage } from './kit/editor/page';
import { withBuiltPage } from './kit/with-built-page';

declare const editorPage: EditorPage;

/** Compares the content editor to a bare Tiptap editor, both over Yjs with the same body of 2,000 blocks. */
export default function benchEditor(): Promise<Figure[]> {
  return withBuiltPage('editor', async (openPage) => {
    const pages = { bare: await openPage(), ours: await openPage() };
    const open = (kind: EditorKind) => () => pages[kind].evaluate((each) => editorPage.open(each), kind);
    // Types in the editor that the last `open` left on the same page, so the opening has to be
    // measured first, as the order of the list below ensures.
    const type = (kind: EditorKind) => () => pages[kind].evaluate(() => editorPage.type());
    return [
      ...comparedToBare(
        'opening 2,000 blocks',
        2,
        await mediansOf({ bare: open('bare'), ours: open('ours') }),
      ),
      ...comparedToBare(
        'from a keystroke to its paint',
        1.6,
        await mediansOf({ bare: type('bare'), ours: type('ours') }),
      ),
    ];
  });
}

function comparedToBare(name: string, most: number, ms: Record<EditorKind, number>): Figure[] {
  const against: Figure = { name: `${name}, bare Tiptap`, value: ms.bare, unit: 'ms' };
  return [against, { name, value: ms.ours, unit: 'ms', against, most }];
}
