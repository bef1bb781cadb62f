import type { FillMaskStore } from '@velmora/hooks/media-editor/image-editor/fill-mask-store';
import { type PointerEvent, useLayoutEffect, useRef, useState } from 'react';
import { useInnerSize } from '../parts/use-inner-size';
import { useEditorStage } from '../stage/editor-stage';
import { isMainPress, pathOf, usePointerSession } from '../stage/pointer-session';
import type { StageLibrary } from '../stage/stage-library';
import type { CutPicture } from './fill-pictures';
import { createMaskScene, isOnPicture, type MaskScene } from './mask-scene';

export interface MaskStageProps {
  konva: StageLibrary;
  picture: CutPicture | null;
  mask: FillMaskStore;
  isFilling: boolean;
}

/** The picture, on which a mask is drawn with the mouse, a pen or a finger. */
export function MaskStage({ konva, picture, mask, isFilling }: MaskStageProps) {
  const [block, setBlock] = useState<HTMLDivElement | null>(null);
  const editorStage = useEditorStage(konva, block);
  const blockSize = useInnerSize(block);
  const session = usePointerSession();
  const scene = useRef<MaskScene>(null);

  useLayoutEffect(() => {
    if (!editorStage || !picture) return;
    const made = createMaskScene({ konva, editorStage, picture, mask });
    scene.current = made;
    return () => {
      scene.current = null;
      made.stop();
    };
  }, [konva, editorStage, picture, mask]);
  useLayoutEffect(() => scene.current?.place(blockSize), [editorStage, picture, blockSize]);

  const press = (event: PointerEvent) => {
    const { isStroking, start, extend, end } = mask.getState();
    const point = scene.current?.pointAt(event);
    // A hand that touches the screen while the stylus is used must not draw.
    const isPalm = isStroking && event.pointerType === 'touch';
    if (isFilling || isPalm || !isMainPress(event)) return;
    if (!point || !isOnPicture(point, mask.getState())) return;
    event.preventDefault();
    // `track` is called before the new line begins, because it ends a drag that is still running.
    session.track(
      (move) => extend(...pathOf(move).flatMap((at) => scene.current?.pointAt(at) ?? [])),
      end,
      event,
    );
    start(point);
  };

  return (
    <div
      ref={setBlock}
      data-testid="smart-fill-stage"
      className="absolute inset-0 touch-none overflow-hidden"
      onPointerDown={press}
      onPointerMove={(event) => scene.current?.showPointer(scene.current.pointAt(event))}
      onPointerLeave={() => scene.current?.showPointer(null)}
    />
  );
}
