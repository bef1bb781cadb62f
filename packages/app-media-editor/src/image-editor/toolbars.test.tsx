/*
 * Tests the toolbars of the image editor by typing, pressing and composing in a real browser, and
 * compares the boxes on the screen with the state in the store. Most tests mount the view through
 * `openEditor` and put layers straight into the store, while the last one opens the whole app,
 * because it measures how the parts lie beside each other. A recurring question is when typed text
 * reaches the store: the canvas size and the border follow each valid entry, while the size of a
 * picture waits until the input is confirmed or left.
 */
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import MediaEditorApp from '../media-editor-app';
import { ImageEditorView } from './image-editor-view';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('spinbutton', { name, exact: true });
const slider = (name: string) => page.getByRole('slider', { name, exact: true });
const toolbars = page.getByTestId('editor-toolbar');

/**
 * With `null` for persistence, history and files, the view works on the store alone and nothing is
 * saved. `photo` is the address of a seeded asset, so the picture layers can really load.
 */
async function openEditor() {
  const store = createImageEditorStore();
  const opened = await openMediaEditorPart(
    <ImageEditorView store={store} persistence={null} history={null} editFiles={null} />,
    { tab: 'editor' },
  );
  const photo = opened.stores.assets.getState().assets.find(({ id }) => id === 'asset-dawn')!.image_url!;
  return { ...opened, store, state: store.getState, photo };
}

/**
 * The triple click selects the old content, so the typed words replace it.
 */
async function type(target: Locator, words: string) {
  await userEvent.tripleClick(target);
  await userEvent.keyboard(words);
}

test('the size, aspect ratio and zoom of the canvas can be typed', async () => {
  const { state, store } = await openEditor();
  await button('畫布').click();
  // Nothing is clicked in between, so the press on 畫布 must have put the focus into the width and
  // selected its content.
  await userEvent.keyboard('1200');
  expect(state().canvasSize).toEqual({ width: 1200, height: 500 });
  // The canvas is already resized to 100 during the typing, and the caret stays after the 1.
  await userEvent.keyboard('{Home}{ArrowRight}{Delete}');
  // Deleting the 2 turns 1200 into 100, and the 5 after the 1 makes 1500. A caret that had jumped
  // to the end would give 1005.
  await userEvent.keyboard('5');
  expect(state().canvasSize.width).toBe(1500);

  await userEvent.tripleClick(box('寬度'));
  // An input method may send full-width digits. They must arrive as the plain number 900.
  await compose('９');
  await compose('９０');
  await endComposing('９００');
  await expect.element(box('寬度')).toHaveValue(900);
  expect(state().canvasSize.width).toBe(900);

  // 50 is too small, so leaving the box brings back the last valid width. A value that is too
  // large is treated differently: 9000 becomes 5000 at once.
  await type(box('寬度'), '50{Tab}');
  await expect.element(box('寬度')).toHaveValue(900);
  await type(box('寬度'), '9000');
  await expect.element(box('寬度')).toHaveValue(5000);

  // A paste event made by a script inserts nothing by itself, so a changed width comes from the
  // handler. The returned value tells whether the handler stopped the browser's own paste.
  const paste = async (text: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    const pasted = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    await userEvent.tripleClick(box('寬度'));
    (await box('寬度').findElement()).dispatchEvent(pasted);
    return pasted.defaultPrevented;
  };
  await paste('1,250px');
  expect(state().canvasSize.width).toBe(1250);
  // The browser would join the digits of both numbers.
  expect(await paste('12 × 80')).toBe(true);
  // 1280 would be the joined digits of 12 and 80. The paste is refused and the width stays.
  expect(state().canvasSize.width).toBe(1250);

  await page.getByRole('combobox', { name: '裁切比例' }).click();
  await page.getByRole('option', { name: '4:3' }).click();
  await type(box('寬度'), '800');
  // With 4:3, a width of 800 gives 800 × 3 / 4 = 600.
  await expect.element(box('高度')).toHaveValue(600);

  await type(box('Zoom'), '5{Tab}');
  await expect.element(box('Zoom')).toHaveValue(100);
  (await slider('Zoom').findElement()).focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(box('Zoom')).toHaveValue(101);
  await expectAccessible(toolbars);

  // The state of a running resize is set directly, so no drag is needed to show the tooltip.
  store.setState({
    isResizing: true,
    resizeDimensions: { width: 300, height: 200 },
    resizeTooltipPos: { x: 40, y: 5 },
  });
  const tip = page.getByText('W: 300px, H: 200px');
  await expect.element(tip).toBeVisible();
  const { left, top } = (await tip.findElement()).getBoundingClientRect();
  // These are distances from the edge of the window, so moving the container of the tooltip
  // changes them too.
  expect([left, top]).toEqual([56, 32]);
});

test('brush and eraser have separate sizes, and a toolbar that is shown again while it fades out stays', async () => {
  const { state } = await openEditor();
  state().addDrawingLayer();
  const place = async () => (await button('橡皮擦').findElement()).getBoundingClientRect().left;
  await expect.element(button('橡皮擦')).toBeVisible();
  const placeBefore = await place();
  await button('橡皮擦').click();
  await expect.element(button('筆刷顏色')).not.toBeInTheDocument();
  // The colour button disappears for the eraser, but the eraser button must not move under the
  // pointer.
  expect(await place()).toBe(placeBefore);
  (await slider('橡皮擦大小').findElement()).focus();
  await userEvent.keyboard('{ArrowRight}');
  // One step changes only the eraser, and the brush keeps its 50.
  expect(state()).toMatchObject({ eraserSize: 11, brushSize: 50 });
  // A second press on the eraser goes back to the brush, which brings the colour button back.
  await button('橡皮擦').click();
  await button('筆刷顏色').click();
  await button('#3b82f6').click();
  await expect.element(button('#3b82f6')).not.toBeInTheDocument();
  expect(state().brushColour).toBe('#3b82f6');

  stopTime();
  const [toolbar] = toolbars.elements();
  state().selectTool();
  await expect.element(toolbars).toHaveAttribute('inert');
  // The clock is stopped, so the toolbar is caught in the middle of fading out. The 200 ms after
  // it is shown again would let a forgotten timer of the first fade remove it.
  await passTime(100);
  state().enterDrawingMode();
  await expect.element(toolbars).not.toHaveAttribute('inert');
  await passTime(200);
  expect(toolbars.elements()).toEqual([toolbar]);
});

test('a typed width or height of a picture is applied however the input is left', async () => {
  const { state, photo } = await openEditor();
  // The size on the canvas is the layer's own size times its scale.
  const sideOf = (id: string) => {
    const layer = state().layers.find((each) => each.id === id);
    return layer?.type === 'IMAGE' && [layer.width * layer.scale, layer.height * layer.scale];
  };
  state().addLayer(pictureLayer({ id: 'other', src: photo }));
  state().addLayer(
    pictureLayer({ src: photo, cropRect: { x: 20, y: 0, width: 200, height: 100 }, originalWidth: 400 }),
  );
  await button('圖片大小').click();
  await type(box('寬度'), '300');
  // Typing alone changes nothing yet. Enter applies 300, and the height follows from 100 to 150.
  expect(sideOf('picture')).toEqual([200, 100]);
  await userEvent.keyboard('{Enter}');
  await expect.element(box('高度')).toHaveValue(150);
  await type(box('寬度'), '9{Tab}');
  await expect.element(box('寬度')).toHaveValue(300);

  await page.getByText('等比例修改').click();
  await type(box('高度'), '75');
  // The press unmounts the panel, and selects another picture.
  state().selectLayer(state().layers[0]!);
  await expect.element(box('高度')).toHaveValue(100);
  // The height typed for the first picture must go to that picture, although another one is
  // selected by now.
  expect(sideOf('picture')).toEqual([300, 75]);
  expect(sideOf('other')).toEqual([200, 100]);
  // The crop of 200 × 100 was shown at 300 × 150, a factor of 1.5. A height of 75 therefore keeps
  // 75 / 1.5 = 50 of the crop, so the picture is cut and not squashed.
  expect(state().layers[1]).toMatchObject({ cropRect: { x: 20, width: 200, height: 50 } });
});

test('a border is only changed by its controls', async () => {
  const { state, photo } = await openEditor();
  const border = { borderWidth: 6, borderStyle: 'dashed', borderColor: '#ef4444', borderRadius: 8 } as const;
  state().addLayer(pictureLayer({ id: 'plain', src: photo }));
  state().addLayer(pictureLayer({ src: photo, ...border }));
  const untouched = state().layers;
  await button('邊框').click();
  await expect.element(box('粗度')).toHaveValue(6);
  await expectAccessible(toolbars);
  await button('虛線').click();
  // `toBe` compares the array itself. Opening the panel and pressing the style that is already set
  // must not write to the store at all.
  expect(state().layers).toBe(untouched);

  await type(box('粗度'), '35');
  expect(state().layers[1]).toMatchObject({ ...border, borderWidth: 35 });
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}');
  await expect.element(box('粗度')).toHaveValue(null);
  // An empty box counts as a width of 0, and the style, colour and radius are kept for the next
  // number.
  expect(state().layers[1]).toMatchObject({ ...border, borderWidth: 0 });
  await compose('１');
  await endComposing('１２');
  expect(state().layers[1]).toMatchObject({ ...border, borderWidth: 12 });

  state().selectLayer(state().layers[0]!);
  await expect.element(box('粗度')).not.toBeInTheDocument();
  await button('邊框').click();
  await button('實線').click();
  // The plain picture gets the values last used on the other one, and only the style differs.
  expect(state().layers[0]).toMatchObject({ ...border, borderWidth: 12, borderStyle: 'solid' });
  await button('關閉').click();
  await expect.element(button('邊框')).toHaveFocus();
});

test('in a small window, the whole canvas can be scrolled out from under the tools, and a toolbar of two rows does not cover the heading of 「圖層」', async () => {
  await page.viewport(800, 600);
  // Beside the tabs of the app, the toolbar has no room for one row.
  await openApp({ app: MediaEditorApp, at: '/media-editor/editor', seed: ['assets', 'mediaEditor'] });
  await button('新增文字').click();
  await button('圖層').click();
  // Measures anew at each call, so the polls below follow the layout while it settles.
  const edges = (target: Locator) => target.element().getBoundingClientRect();
  await expect.element(toolbars).toBeVisible();
  await expect.poll(() => edges(toolbars).height).toBeGreaterThan(80);
  const list = page.getByRole('region', { name: '圖層' });
  await expect.poll(() => edges(toolbars).bottom).toBeLessThan(edges(list).top);

  const paper = page.getByTestId('image-editor-paper');
  // Scrolled to the very start, the top left corner of the canvas is nearest to the tools. Both
  // gaps must be positive there.
  (await paper.findElement()).parentElement!.parentElement!.scrollTo(0, 0);
  await expect
    .poll(() => edges(paper).left - edges(page.getByRole('group', { name: '工具' })).right)
    .toBeGreaterThan(0);
  await expect.poll(() => edges(paper).top - edges(toolbars).bottom).toBeGreaterThan(0);

  // In a narrow window, the list covers the editor, so Escape closes it.
  await page.viewport(600, 600);
  await userEvent.keyboard('{Escape}');
  await expect.element(list).not.toBeInTheDocument();
});
