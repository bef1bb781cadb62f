/*
 * Measures steps of the pen, of a layer drag and of a canvas handle on three pages that differ in
 * their layers and strokes. The page's own functions return the costs, and the medians are then
 * set against each other. The drag among few layers is the base for the other figures except the
 * late pen, which is held to the early pen.
 */
import { mediansOf, type Figure } from './kit/figure';
import type { EditorPage } from './kit/image-editor/editor-page';
import { withBuiltPage } from './kit/with-built-page';

declare const editorPage: EditorPage;

const [FEW, MANY] = [3, 60];
const STROKES = 500;
const FRAMES = 40;

/** Compares the pen after many strokes to the pen after few, and a drag among many layers to one among few. */
export default function benchImageEditor(): Promise<Figure[]> {
  return withBuiltPage('image-editor', async (openPage) => {
    const open = async (layers: number, strokes: number) => {
      const page = await openPage();
      await page.evaluate(([count, drawn]) => editorPage.open(count, drawn), [layers, strokes] as const);
      // The act and the number of frames are passed as arguments, because the inner function runs
      // in the browser and can't read the variables here.
      return (act: 'pen' | 'drag' | 'resize') => () =>
        page.evaluate(([name, frames]) => editorPage[name](frames), [act, FRAMES] as const);
    };
    // `first` and `late` differ in strokes alone, `first` and `many` in layers alone, so each
    // comparison has one cause.
    const [first, late, many] = [await open(FEW, 0), await open(FEW, STROKES), await open(MANY, 0)];
    const us = await mediansOf({
      firstPoint: first('pen'),
      latePoint: late('pen'),
      resize: late('resize'),
      drag: first('drag'),
      dragAmongMany: many('drag'),
    });
    const firstPoint: Figure = {
      name: 'a point of the pen, first strokes',
      value: us.firstPoint,
      unit: 'µs',
    };
    const drag: Figure = { name: `a step of a drag, ${FEW} layers`, value: us.drag, unit: 'µs' };
    // Its limit follows the early pen: if that takes 100 µs a point, this one may take 150.
    const latePoint: Figure = {
      name: `a point of the pen, stroke ${STROKES}`,
      value: us.latePoint,
      unit: 'µs',
    };
    return [
      drag,
      {
        name: `a step of a drag, ${MANY} layers`,
        value: us.dragAmongMany,
        unit: 'µs',
        against: drag,
        most: 2,
      },
      {
        name: `a step of a canvas handle, ${STROKES} strokes`,
        value: us.resize,
        unit: 'µs',
        against: drag,
        most: 3,
      },
      { ...firstPoint, against: drag, most: 2 },
      { ...latePoint, against: firstPoint, most: 1.5 },
    ];
  });
}
