/*
 * Runs the image editor in a real browser and checks text editing from input to stored layer. Most
 * tests mount the view through openEditor with a fresh store, drive it with keys, presses and
 * compositions, and then compare the runs of text parsed from the layer's content. The tests share
 * lazy locators, which look up their element at each use. Steps within a test build on each other:
 * the selection, the styles and the undo history left by one step are the input of the next.
 */
import type { Editor } from '@tiptap/core';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { LINE_BREAK, textRunsOf } from '@velmora/core/media-editor/image-editor/text-runs';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { canvasInput, press, release } from '@velmora/test-kit/media-editor/canvas-input';
import { pictureLayer, textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { pasteInto } from '@velmora/test-kit/editor/paste-into';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime } from '@velmora/test-kit/pass-time';
import { writeAtOnce } from '@velmora/test-kit/write-at-once';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ImageEditor } from '../image-editor';
import { ImageEditorView } from '../image-editor-view';

/**
 * The name must match exactly, so a button whose longer name contains this one is not found.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const words = page.getByRole('textbox', { name: '文字內容' });
const fontSize = page.getByRole('spinbutton', { name: '字級' });
const toolbar = page.getByTestId('editor-toolbar');
const paper = page.getByTestId('image-editor-paper');

/**
 * Mounts the view without persistence, history or files, and sets the layers only afterwards. The
 * returned state reads the store anew at each call, so a result kept from before an edit is out of
 * date.
 */
async function openEditor(...layers: Layer[]) {
  const store = createImageEditorStore();
  const opened = await openMediaEditorPart(
    <ImageEditorView store={store} persistence={null} history={null} editFiles={null} />,
    { tab: 'editor' },
  );
  store.setState({ layers });
  // A missing layer and a layer of another type both give an empty string, so an empty result does
  // not prove that a text layer exists.
  const contentOf = (id: string) => {
    const layer = store.getState().layers.find((each) => each.id === id);
    return layer?.type === 'TEXT' ? layer.content : '';
  };
  /** Returns the runs of text with their styles. */
  const runsOf = (id: string) =>
    textRunsOf(contentOf(id))
      .flatMap(({ pieces }) => pieces.filter((piece) => piece !== LINE_BREAK))
      .map(({ text, fontSize: size, color, bold }) =>
        [text, size, color === '#000000' ? null : color, bold && 'bold'].filter(Boolean).join(' '),
      );
  // The address of a seeded asset, for picture layers that need a real image.
  const photo = opened.stores.assets.getState().assets.find(({ id }) => id === 'asset-dawn')!.image_url!;
  return { ...opened, photo, store, state: store.getState, contentOf, runsOf };
}

/** Returns a screenshot of the page in shades of grey. */
async function drawnPage() {
  const picture = new Image();
  picture.src = `data:image/png;base64,${await page.screenshot({ save: false, animations: 'disabled' })}`;
  await picture.decode();
  const { width, height } = picture;
  const pen = new OffscreenCanvas(width, height).getContext('2d')!;
  pen.drawImage(picture, 0, 0);
  const { data } = pen.getImageData(0, 0, width, height);
  // The pixels are stored as four bytes each, red first, so 4 * at + 1 is the green byte. Green
  // alone serves as the grey value. Index at counts row by row, so two screenshots can be compared
  // by index only if they have the same size.
  return Array.from({ length: width * height }, (_, at) => data[4 * at + 1]!);
}

test('no text moves when a rotated text is opened on a scrolled canvas', async () => {
  const { store } = await openEditor(
    textLayer({
      rotation: 30,
      x: 60,
      y: 120,
      content:
        '<p style="font-size: 30px; text-align: center">春茶上市 fine tea 2026</p>' +
        '<p><span style="color: #cc0000; font-size: 48px"><strong>特</strong>價</span> <em>only</em>  三天</p><p></p>' +
        '<p style="text-align: right; font-family: serif">12<br>345</p>',
    }),
  );
  store.setState({ canvasZoom: 200 });
  // The element that scrolls is two levels above the paper. A change to that nesting must be
  // followed here.
  const scrollBox = (await paper.findElement()).parentElement!.parentElement!;
  // The zoom must have reached the layout first, because a scroll position beyond the current
  // content would be cut off.
  await expect.poll(() => scrollBox.scrollHeight).toBeGreaterThan(1000);
  scrollBox.scrollTo(137, 211);
  await nextFrames();
  const before = await drawnPage();

  store.getState().openText('text');
  await expect.element(words).toHaveFocus();
  // The caret and the selection are not part of the first screenshot, and neither is the toolbar,
  // so they are taken away before the second one.
  getSelection()!.removeAllRanges();
  (await toolbar.findElement()).remove();
  const after = await drawnPage();
  // Small differences in the smoothing of letter edges are tolerated. A pixel counts as moved if
  // it changes by more than half of the range, for example from 20 to 200.
  const moved = before.filter((grey, at) => Math.abs(grey - after[at]!) > 128);
  // Two blank screenshots would also be equal, so this makes sure that enough dark pixels were
  // drawn at all.
  expect(before.filter((grey) => grey < 128).length).toBeGreaterThan(5000);
  expect(moved).toHaveLength(0);

  // At this size and a zoom of 200 the middle of the canvas can be out of view, so the new text
  // has to be scrolled to.
  store.setState({ canvasSize: { width: 3000, height: 3000 } });
  await nextFrames();
  await button('新增文字').click();
  await expect.element(page.getByTestId('image-editor-typing-box')).toBeInViewport({ ratio: 1 });
});

test('text can be typed with an input method, and the toolbar changes the selected part', async () => {
  const { state, runsOf } = await openEditor();
  await button('新增文字').click();
  await expect.element(words).toHaveFocus();
  await expectAccessible();
  const { id } = state().layers[0]!;
  await compose('ㄔㄨㄣ');
  await endComposing('春');
  await userEvent.keyboard('茶 tea');
  // A run reads as its text, size, colour and weight. Black and normal weight are left out, so 24
  // is the only style shown here.
  expect(runsOf(id)).toEqual(['春茶 tea 24']);

  // Three steps to the left from the end select "tea".
  await userEvent.keyboard('{Shift>}{ArrowLeft>3/}{/Shift}');
  await userEvent.tripleClick(fontSize);
  // The 4 alone must leave the text as it is. Only with the 8 does the field hold 48, which is
  // applied without taking the focus from the field.
  await userEvent.keyboard('4');
  expect(runsOf(id)).toEqual(['春茶 tea 24']);
  await userEvent.keyboard('8');
  await expect.element(fontSize).toHaveFocus();
  await button('粗體').click();
  await expect.element(words).toHaveFocus();
  // The first run ends with the space before "tea", hence the two spaces before 24.
  expect(runsOf(id)).toEqual(['春茶  24', 'tea 48 bold']);
  await button('靠左對齊').click();
  // Aligning a line leaves the layer's own textAlign at its earlier value.
  expect(state().layers[0]).toMatchObject({ textAlign: 'center' });

  // This selects other text than the last press did. The first key after a button was pressed is sometimes lost, so a
  // command is used.
  const { editor } = (await words.findElement()) as unknown as { editor: Editor };
  // Position 1 is before the first letter of the first line, so 1 to 2 selects just 春.
  editor.commands.setTextSelection({ from: 1, to: 2 });
  // Seven steps back from the words must reach the size field. Another focusable control between
  // the two changes this number.
  await userEvent.keyboard('{Shift>}{Tab>7/}{/Shift}');
  await expect.element(fontSize).toHaveFocus();
  await userEvent.keyboard('{Control>}a{/Control}30{Enter}');
  await expect.element(words).toHaveFocus();
  expect(runsOf(id)).toEqual(['春 30', '茶  24', 'tea 48 bold']);
  await button('預設字級').click();
  await page.getByRole('menuitemradio', { name: '64' }).click();
  expect(runsOf(id)).toEqual(['春 64', '茶  24', 'tea 48 bold']);

  await words.click();
  editor.commands.selectAll();
  // The selection now contains the sizes 64, 24 and 48, so the field has no single value to show.
  await expect.element(fontSize).toHaveValue(null);
  // New text takes over the styles of the previous one, and neither key deletes the layer.
  await userEvent.keyboard('{Backspace}{Escape}{Delete}{Backspace}');
  expect(runsOf(id)).toEqual([]);
  await compose('ㄒㄧㄣ');
  await endComposing('新');
  // The deleted text began with 春 in size 64, and the new letter takes that size, not the 24 or 48
  // of the later runs.
  expect(runsOf(id)).toEqual(['新 64']);
  // Undoing repeatedly leads back to the placeholder, so replacing it with the first composition
  // can be undone as well.
  await userEvent.keyboard('{Control>}{z>20/}{/Control}');
  expect(runsOf(id)).toEqual(['點擊編輯文字 24']);

  // The colour that was chosen last can be chosen again for other text, after the toolbar was closed.
  for (const from of [1, 5]) {
    // The placeholder has six letters at positions 1 to 7. The two rounds select 1 to 3 and 5 to
    // 7, so the middle pair must stay black.
    editor.commands.setTextSelection({ from, to: from + 2 });
    const picker = (await toolbar.findElement()).querySelector<HTMLInputElement>('[type=color]')!;
    // Cancelling the click keeps the browser from opening its own colour dialog, which the test
    // could not operate. The colour is written into the input instead.
    picker.addEventListener('click', (event) => event.preventDefault(), { once: true });
    await button('文字顏色').click();
    writeAtOnce(picker, '#cc0000');
    state().deselect();
    await expect.element(toolbar).not.toBeInTheDocument();
    state().openText(id);
    await expect.element(button('文字顏色')).toHaveStyle({ backgroundColor: 'rgb(204, 0, 0)' });
  }
  expect(runsOf(id)).toEqual(['點擊 24 #cc0000', '編輯 24', '文字 24 #cc0000']);
});

test('new text has the right styles from its first letter, typed or inserted, and changes no other text', async () => {
  const red = (text: string) =>
    `<span style="color: #cc0000; font-size: 48px"><strong>${text}</strong></span>`;
  // The first line has positions 1 to 4. The second starts at 6, its line break lies between 7 and
  // 8, and 戊 ends at 9. The empty third line is position 11.
  const { state, runsOf } = await openEditor(
    textLayer({ content: `<p>${red('甲乙')}丙</p><p>丁<br>${red('戊')}</p><p></p>` }),
  );
  state().openText('text');
  await expect.element(words).toHaveFocus();
  const { editor } = (await words.findElement()) as unknown as { editor: Editor };
  // Reads the style that the browser really shows for the letter ㄔ, even while the composition is
  // open. The walk stops at the first text node containing it.
  const shownStyle = async () => {
    const letters = document.createTreeWalker(await words.findElement(), NodeFilter.SHOW_TEXT);
    while (letters.nextNode()) if (letters.currentNode.textContent!.includes('ㄔ')) break;
    const { color, fontSize: size, fontWeight } = getComputedStyle(letters.currentNode.parentElement!);
    return [color, size, fontWeight].join(' ');
  };
  // In the expected runs, "!" stands for red, bold and 48, and no sign stands for the plain 24.
  // For example, "甲乙ㄔ 48 #cc0000 bold" is shortened to "甲乙ㄔ!". At 11 the line has no text of its
  // own, so the style comes from the line before.
  const places: [name: string, from: number, to: number, runs: string][] = [
    ['all lines', 1, 11, 'ㄔ!'],
    ['start', 1, 1, 'ㄔ甲乙! 丙 丁 戊!'],
    ['middle', 2, 2, '甲ㄔ乙! 丙 丁 戊!'],
    ['end', 3, 3, '甲乙ㄔ! 丙 丁 戊!'],
    ['text with two styles', 2, 4, '甲ㄔ! 丁 戊!'],
    ['parts of two lines', 2, 6, '甲ㄔ! 丁 戊!'],
    ['after a line break', 8, 8, '甲乙! 丙 丁 ㄔ戊!'],
    ['empty line', 11, 11, '甲乙! 丙 丁 戊! ㄔ!'],
  ];
  for (const [name, from, to, runs] of places)
    for (const enter of [compose, endComposing]) {
      // Each place is tried with a composition that stays open and with text that is inserted at
      // once, without a composition before it.
      editor.commands.setTextSelection({ from, to });
      await enter('ㄔ');
      expect(await shownStyle(), name).toBe('rgb(204, 0, 0) 48px 700');
      const styles = { ' 48 #cc0000 bold': '!', ' 24': '' };
      const short = Object.entries(styles).reduce(
        (text, [style, sign]) => text.replaceAll(style, sign),
        runsOf('text').join(' '),
      );
      expect(short, name).toBe(runs);
      // An open composition has to end before the undo. The single undo must then restore both the
      // inserted and the replaced text, because the next round relies on the original positions.
      if (enter === compose) await endComposing('春');
      await userEvent.keyboard('{Control>}z{/Control}');
      await expect.element(words).toHaveTextContent('甲乙丙丁戊');
    }

  // The size is chosen for the next text, without a selection.
  editor.commands.setTextSelection(3);
  await button('預設字級').click();
  await page.getByRole('menuitemradio', { name: '64' }).click();
  // The click lands just left of the caret between 乙 and 丙, measured from the corner of the words.
  // It returns the focus from the toolbar, and the 64 chosen there must survive it.
  const caret = editor.view.coordsAtPos(3);
  const { x, y } = (await words.findElement()).getBoundingClientRect();
  await words.click({ position: { x: caret.left - x - 3, y: caret.top - y + 10 } });
  await compose('ㄔ');
  expect(await shownStyle()).toBe('rgb(204, 0, 0) 64px 700');
  await endComposing('春');
  expect(runsOf('text')).toContain('春 64 #cc0000 bold');
});

test('a picture can be dragged and a line drawn while the focus is still on the font list', async () => {
  const { store, state } = await openEditor(pictureLayer({ x: 0, y: 0 }), textLayer({ x: 10, y: 300 }));
  const { move } = canvasInput(store);
  // The pointer travels 60 to the right and 40 down, which is the position expected of a picture
  // that starts at 0, 0.
  const drag = async () => {
    await move(100, 50);
    await press();
    await move(160, 90);
    await release();
  };
  // Leaves the focus on the font list on purpose, and checks this, since the drag that follows has
  // to work from that state.
  const pickFont = async (name: string) => {
    state().openText('text');
    await page.getByRole('combobox', { name: '字型' }).click();
    await page.getByRole('option', { name }).click();
    await expect.element(page.getByRole('combobox', { name: '字型' })).toHaveFocus();
    await userEvent.keyboard('{Control>}a{/Control}');
  };
  await pickFont('明體');
  await drag();
  // A precision of 0 accepts a difference of less than 0.5.
  expect(state().layers[0]).toMatchObject({ x: expect.closeTo(60, 0), y: expect.closeTo(40, 0) });

  await pickFont('楷體');
  state().addDrawingLayer();
  await drag();
  // The new layer is the last one. The array must have exactly one entry, whose content does not
  // matter here.
  expect(state().layers.at(-1)).toMatchObject({ type: 'DRAWING', lines: [{}] });
});

test('an unfinished composition is kept, however the typing ends', async () => {
  const { state, store, runsOf, photo } = await openEditor(
    textLayer({ id: 'a', x: 20, y: 20, content: '<p>甲甲</p>' }),
    textLayer({ id: 'b', x: 20, y: 120, content: '<p>乙乙</p>' }),
  );
  // The address of the photo is known only once the editor is open, so the picture is added
  // afterwards.
  store.setState({ layers: [...state().layers, pictureLayer({ x: 200, y: 200, src: photo })] });
  // This hides the imported press. The force option skips the check that nothing covers the paper,
  // as the typing box may do so.
  const press = (x: number, y: number) => paper.click({ position: { x, y }, force: true });
  await press(40, 40);
  await press(40, 40);
  await expect.element(words).toHaveFocus();
  await compose('ㄔㄨㄣ');
  await press(250, 250);
  await expect.element(words).not.toBeInTheDocument();
  expect(state().selectedLayerId).toBe('picture');
  // The letters replaced 甲甲, because all text is selected when a layer is opened.
  expect(runsOf('a')).toEqual(['ㄔㄨㄣ 24']);

  await press(40, 40);
  await press(40, 40);
  // Moves the caret behind the existing letters, so that the next composition is added to them
  // instead of replacing them.
  await userEvent.keyboard('{End}');
  await compose('ㄔㄚ');
  state().editTextFromPanel('b');
  await expect.element(words).toHaveTextContent('乙乙');
  // The undo is pressed in the second text. It must neither change the first one nor bring its
  // content here.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect([runsOf('a'), runsOf('b')]).toEqual([['ㄔㄨㄣㄔㄚ 24'], ['乙乙']]);

  // Another version of the design is opened.
  await compose('ㄔㄚ');
  // The snapshot is taken while the composition is open, and has to contain its letters.
  const { canvas, layers } = state().snapshot();
  expect(runsOf('b')).toEqual(['ㄔㄚ 24']);
  // The loaded layer has the same id as the open one. The editor must close all the same, or the
  // next key would be typed into the old version.
  state().loadSnapshot({ canvas, layers: [textLayer({ id: 'b', content: '<p>舊版</p>' })] });
  await expect.element(words).not.toBeInTheDocument();
  await userEvent.keyboard('x');
  expect(runsOf('b')).toEqual(['舊版']);
  state().loadSnapshot({ canvas, layers });
  expect(runsOf('b')).toEqual(['ㄔㄚ 24']);
  state().openText('b');
  await expect.element(words).toHaveFocus();
  await userEvent.keyboard('茶');
  expect(runsOf('b')).toEqual(['茶 24']);
});

test('typed text is part of the design: it can be undone, and is saved even if the tab is left during a composition', async () => {
  // Tab replaces this function when it renders, so that the test can remove the editor from
  // outside.
  let leave = () => {};
  function Tab() {
    const [isShown, show] = useState(true);
    leave = () => show(false);
    return isShown && <ImageEditor />;
  }
  const { site } = await openMediaEditorPart(<Tab />, {
    tab: 'editor',
    seed: ['assets', 'mediaEditor', 'designs'],
  });
  const listed = page.getByTestId('image-editor-layers').getByRole('listitem');
  await button('新增文字').click();
  await expect.element(words).toHaveFocus();
  // After this time, the new layer is a separate undo step.
  await passTime(300);
  await userEvent.keyboard('春茶');
  await button('圖層').click();
  await expect.element(listed).toHaveTextContent('春茶');
  // Leaves the text, so that the undo below is handled by the editor's page shortcuts, which
  // ignore keys typed in text boxes.
  await button('選擇').click();
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(listed).toHaveTextContent('點擊編輯文字');
  await userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}');
  await expect.element(listed).toHaveTextContent('春茶');

  await listed.getByRole('button', { name: '春茶' }).click();
  await expect.element(words).toHaveFocus();
  await userEvent.keyboard('{End}');
  await compose('ㄕㄤ');
  leave();
  // Reads the last stored version. Without one the result is undefined, and the poll tries again.
  const saved = async () => JSON.stringify((await site.tables.designVersions.all()).at(-1)?.data);
  await expect.poll(saved).toContain('春茶ㄕㄤ');
});

test('pasted text keeps its lines and styles, and nothing in it is executed or loaded', async () => {
  const { state, contentOf, runsOf, screen } = await openEditor(
    textLayer({ content: '<p style="font-size: 48px">甲</p>' }),
  );
  state().openText('text');
  await expect.element(words).toHaveFocus();
  const { editor } = (await words.findElement()) as unknown as { editor: Editor };
  // Each paste replaces the whole text but takes over its styles. So the 48 of the first text and
  // the blue of a later paste are still found in the results further down.
  const paste = async (pasted: Parameters<typeof pasteInto>[1]) => {
    await userEvent.keyboard('{Control>}a{/Control}');
    pasteInto(editor, pasted);
  };
  // The tab becomes a space, and the line feeds give four lines, of which the second and the last
  // are empty. The tildes stay plain letters.
  await paste({ text: '一\t二\n\n~~三~~\n' });
  expect(contentOf('text')).toBe(
    '<p style="text-align: left;"><span style="font-size: 48px;">一 二</span></p><p style="text-align: left;"></p>' +
      '<p style="text-align: left;"><span style="font-size: 48px;">~~三~~</span></p><p style="text-align: left;"></p>',
  );

  const evil = 'background: url(/evil)';
  // The additional CSS is in the alignment, the colour attribute and the style. Only the blue and
  // the size 30 may arrive in the text.
  await paste({
    html:
      `<span data-pm-slice='0 0 ["paragraph",{"textAlign":"left; ${evil}"}]' color="red; ${evil}" style="${evil}; color: blue">` +
      '藍<span style="font-size: 30px">大</span><img src="/evil" onerror="alert(1)"><script>alert(1)</script></span>',
  });
  expect(runsOf('text')).toEqual(['藍 48 blue', '大 30 blue']);
  await paste({ html: '<h1>標題</h1><ul><li><b>一</b></li><li>二</li></ul>' });
  expect(runsOf('text')).toEqual(['標題 48 blue', '一 48 blue bold', '二 48 blue']);
  await paste({
    html:
      '<p><span style="font-size:20.0pt">年終</span></p><table><tr><td>書名</td><td>價格</td></tr>' +
      '<tr><td colspan=2><p>春茶</p></td></tr></table>',
  });
  // 20pt are 26.67 pixels, stored as 27. The space between 書名 and 價格 is added for neighbouring
  // table cells.
  expect(runsOf('text')).toEqual(['年終 27 blue', '書名 價格 48 blue', '春茶 48 blue']);
  await paste({
    html: '<div>早安</div><div><br></div><table><tr><td>春茶</td></tr>\n<tr><td>兩<br>盒</td></tr></table>',
  });
  // The white space between the two rows must not become a line. The break inside of the last cell
  // leaves no character in textContent.
  expect([...(await words.findElement()).children].map(({ textContent }) => textContent)).toEqual([
    '早安',
    '',
    '春茶',
    '兩盒',
  ]);
  // Each line has its own alignment, so that it does not change when another one is aligned.
  expect(contentOf('text')).not.toContain('<p>');
  expect(contentOf('text') + (await words.findElement()).outerHTML).not.toContain('evil');

  await paste({ text: '春'.repeat(100_000) });
  // These 10,000 letters are refused although 100,000 in one line were accepted, so the limit does
  // not depend on the letters alone. The refused paste must leave the earlier text in place.
  await paste({ text: '春茶\n'.repeat(5000) });
  await expect.element(screen.getByText('文字太長，無法再加入更多內容。')).toBeVisible();
  expect(contentOf('text')).toContain('春'.repeat(100_000));
});
