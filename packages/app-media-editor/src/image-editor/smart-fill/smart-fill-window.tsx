/*
 * Runs one session of smart fill for a layer, from loading its picture to closing. The layer is
 * cut to its visible part, whose size is given to the mask store. `MaskStage` and the toolbar then
 * share that store, while `useSmartFill` receives the same picture and mask and provides the
 * prompt, the progress and the message. A result leaves through `onFilled`, and closing by hand
 * goes through a check for unsaved strokes.
 */
import { filledPartOf } from '@velmora/core/media-editor/image-editor/filled-part';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { createFillMaskStore } from '@velmora/hooks/media-editor/image-editor/fill-mask-store';
import { useUnsavedCard } from '@velmora/hooks/shared/use-unsaved-card';
import Konva from 'konva';
import { useEffect, useMemo, useRef, useState } from 'react';
import { EditorIcon } from '../parts/editor-icon';
import { FullPageWindow } from '../parts/full-page-window';
import { PICTURE_FAILED, PictureNote } from '../parts/picture-note';
import { ToolbarIconButton } from '../parts/toolbar-button';
import { useWholePicture } from '../stage/use-whole-picture';
import { MaskStage } from './mask-stage';
import { SmartFillToolbar } from './smart-fill-toolbar';
import { useSmartFill } from './use-smart-fill';

export interface SmartFillWindowProps {
  layer: ImageLayer;
  onClose(): void;
  /** Called with the address of the filled picture, which is saved as an asset. */
  onFilled(assetUrl: string): void;
}

/** The window 智慧填補. It removes what is marked, or replaces it as described by the prompt. */
export function SmartFillWindow({ layer, onClose, onFilled }: SmartFillWindowProps) {
  // The mask belongs to the state of the layer when the window was opened.
  const [opened] = useState(layer);
  // The function itself is passed, so React calls it for the initial state and the window keeps
  // one store across renders.
  const [mask] = useState(createFillMaskStore);
  const { picture: image, hasFailed } = useWholePicture(opened);
  // The memo keeps the object's identity. `MaskStage` builds a new scene for each new `picture`
  // object, so without the memo every render would tear the scene down.
  const picture = useMemo(() => {
    if (!image) return null;
    const own = { width: image.naturalWidth, height: image.naturalHeight };
    return { image, part: filledPartOf(opened, own) };
  }, [image, opened]);
  // Strokes are stored in pixels of the visible part, not of the whole file. `MaskStage` compares
  // presses with this size, so it must be set before anyone can draw.
  useEffect(() => {
    if (picture) mask.getState().setPicture(picture.part.width, picture.part.height);
  }, [picture, mask]);

  const { isFilling, message, clearMessage, prompt, setPrompt, confirm } = useSmartFill({
    picture,
    mask,
    onFilled,
  });
  const card = useRef<HTMLDivElement>(null);
  // The strokes are counted when the check is made, not during rendering, because this component
  // does not subscribe to the mask and would hold an old number.
  const close = useUnsavedCard(card, { unsaved: () => mask.getState().strokes.length > 0 }, onClose);
  // A failed picture does not count as loading, so the note disappears and the confirm button is
  // enabled again.
  const isLoading = !picture && !hasFailed;
  // A message from the filling comes first. An empty one gives way to the loading failure.
  const fault = message || (hasFailed ? PICTURE_FAILED : '');

  return (
    <FullPageWindow
      ref={card}
      title="智慧填補"
      data-testid="smart-fill-window"
      start={
        <ToolbarIconButton label="關閉" onClick={close}>
          <EditorIcon name="x" size={18} />
        </ToolbarIconButton>
      }
      end={
        <ToolbarIconButton
          label="確定"
          active
          disabled={isLoading || isFilling}
          onClick={() => void confirm()}
          data-testid="smart-fill-confirm"
        >
          <EditorIcon name="check" size={18} />
        </ToolbarIconButton>
      }
      footer={
        <SmartFillToolbar
          mask={mask}
          prompt={prompt}
          isFilling={isFilling}
          onPromptChange={setPrompt}
          onUndone={clearMessage}
        />
      }
    >
      <div className="relative min-h-0 flex-1">
        <MaskStage konva={Konva} picture={picture} mask={mask} isFilling={isFilling} />
        {isLoading && <PictureNote hasFailed={false} />}
        <div className="pointer-events-none absolute inset-x-4 bottom-2 flex justify-center text-center">
          {isFilling && (
            <p role="status" data-testid="smart-fill-working" className={`${LINE_CLASS} text-white`}>
              正在填補，請稍候…
            </p>
          )}
          {!isFilling && fault && (
            <p role="alert" data-testid="smart-fill-message" className={`${LINE_CLASS} text-danger-ink`}>
              <span className="line-clamp-4">{fault}</span>
            </p>
          )}
        </div>
      </div>
    </FullPageWindow>
  );
}

/** The message has a background, because it may cover a part of the picture. */
const LINE_CLASS = 'max-w-3xl rounded-md border border-line bg-surface-2 px-3 py-1.5 shadow-md';
