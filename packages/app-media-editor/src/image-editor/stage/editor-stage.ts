import type Konva from 'konva';
import { useCallback } from 'react';
import { useBuiltOutside } from './built-outside';
import type { StageLibrary } from './stage-library';

/** One sheet lies over the other, each on a canvas of its own. */
export interface Sheet {
  /** Holds all that is drawn. It is moved and scaled with the canvas, so that its children are in canvas units. */
  scene: Konva.Group;
}

export interface EditorStage {
  /** Without a size until it is placed. */
  stage: Konva.Stage;
  /** The layers of the design. */
  layers: Sheet;
  /** Frames, handles, snap guides and the brush ring. */
  marks: Sheet;
}

/** A stage in the container, for as long as that is on the page. Null before. */
export function useEditorStage(konva: StageLibrary, container: HTMLDivElement | null): EditorStage | null {
  const build = useCallback(() => {
    if (!container) return null;
    const stage = new konva.Stage({ container, width: 0, height: 0 });
    const addSheet = (name: string): Sheet => {
      const scene = new konva.Group();
      stage.add(new konva.Layer({ name }).add(scene));
      return { scene };
    };
    const thing = { stage, layers: addSheet('layers'), marks: addSheet('marks') };
    const stopFollowing = keepStageSharp(stage);
    return {
      thing,
      release() {
        stopFollowing();
        stage.destroy();
      },
    };
  }, [konva, container]);
  return useBuiltOutside(build);
}

/**
 * The library reads the screen's pixel ratio once, when it loads. The ratio changes with the zoom of the program, and
 * when the window goes to another screen: the stage then has the same size, but in other screen pixels.
 */
function keepStageSharp(stage: Konva.Stage): () => void {
  const observer = new ResizeObserver(() => {
    for (const sheet of stage.getLayers()) {
      const canvas = sheet.getCanvas();
      if (canvas.getPixelRatio() === devicePixelRatio) continue;
      canvas.setPixelRatio(devicePixelRatio);
      sheet.draw();
    }
  });
  observer.observe(stage.content, { box: 'device-pixel-content-box' });
  return () => observer.disconnect();
}
