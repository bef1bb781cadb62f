import type Konva from 'konva';
import { useCallback } from 'react';
import { useBuiltByEffect } from './built-by-effect';
import type { StageLibrary } from './stage-library';

/** A layer of the canvas library. Each has its own canvas, and they lie above each other. */
export interface Sheet {
  /**
   * Contains everything that is drawn. It is moved and scaled with the canvas, so that its children use canvas units.
   */
  scene: Konva.Group;
}

export interface EditorStage {
  /** It has no size until it is positioned. */
  stage: Konva.Stage;
  /** Contains the layers of the design. In a window for one picture, it contains that picture. */
  layers: Sheet;
  /** Contains what is drawn above them, such as frames, handles and the circle around the pen. */
  marks: Sheet;
}

/** Returns a stage in the container while that is mounted, and null before. */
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
  return useBuiltByEffect(build);
}

/**
 * The canvas library reads the pixel ratio of the screen only once, when it loads. It changes with the program's zoom,
 * and when the window moves to another screen.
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
