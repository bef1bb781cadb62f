import type { ScenePart } from '../scene-parts';

/** Prevents a touch that draws or drags from scrolling the canvas. All others scroll it. */
export const createStageTouch: ScenePart = ({ stage, store }) => {
  const container = stage.container();
  const handle = (event: TouchEvent) => {
    const corner = stage.content.getBoundingClientRect();
    const isOnNode = ({ clientX, clientY }: Touch) =>
      stage.getIntersection({ x: clientX - corner.x, y: clientY - corner.y }) !== null;
    const isForEditor = store.getState().toolMode === 'DRAWING' || [...event.changedTouches].some(isOnNode);
    if (event.cancelable && isForEditor) event.preventDefault();
  };
  // The browser decides at the start of a touch whether it scrolls, and only asks listeners that are not passive.
  container.addEventListener('touchstart', handle, { passive: false });
  // For a stylus, the browser does not call that listener. But a stylus hovers first, so scrolling is switched off
  // then.
  stage.on('pointermove.stage-touch pointerleave.stage-touch', ({ type, evt, target }) => {
    if (evt.pointerType !== 'pen' || store.getState().toolMode === 'DRAWING') return;
    stage.content.style.touchAction = type === 'pointermove' && target !== stage ? 'none' : '';
  });
  return {
    stop() {
      container.removeEventListener('touchstart', handle);
      stage.off('.stage-touch');
    },
  };
};
