import { expect, test } from 'vitest';
import { viewOfAll } from './view-of-all';

const boxOf = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});
const card = (x: number, y: number) => boxOf(x, y, 96, 144);
const canvas = { width: 512, height: 240 };
const addButton = boxOf(394, 16, 102, 34);
const toolBar = boxOf(16, 186, 224, 38);

test('the whole graph is shown as large as possible, with no card under a control', () => {
  const row = [card(0, 0), card(200, 0), card(400, 0)];
  expect(viewOfAll(row, canvas, [])).toMatchObject({ zoom: expect.closeTo(0.867, 3) });
  // The row fits between the two controls, so it is hardly smaller because of them.
  const beside = viewOfAll(row, canvas, [addButton, toolBar]);
  expect(beside.zoom).toBeGreaterThan(0.8);

  const square = [card(0, 0), card(0, 300), card(600, 0), card(600, 300)];
  const { x, y, zoom } = viewOfAll(square, canvas, [addButton, toolBar]);
  const corners = square.map(({ left, top }) => ({ left: left * zoom + x, bottom: (top + 144) * zoom + y }));
  // Either the last card on the left is above the toolbar, or all cards are to the right of it.
  expect(corners.every(({ left, bottom }) => bottom < 186 || left > 240)).toBe(true);
  expect(zoom).toBeGreaterThan(0.2);
  expect(viewOfAll([card(0, 0)], { width: 60, height: 40 }, [boxOf(0, 0, 60, 40)]).zoom).toBeGreaterThan(0);
});
