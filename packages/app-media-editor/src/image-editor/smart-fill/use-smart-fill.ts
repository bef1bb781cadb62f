import { logError } from '@velmora/core/http/log-error';
import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import { FILL_FAILED } from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import type { FillMaskStore, MaskStroke } from '@velmora/hooks/media-editor/image-editor/fill-mask-store';
import { fillPicture, type FillOutcome } from '@velmora/hooks/media-editor/image-editor/smart-fill-flow';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useRef, useState } from 'react';
import { base64Of, type CutPicture, cutPictureOf } from './fill-pictures';
import { maskCanvas, maskHasPaint } from './mask-paint';

export interface SmartFillParts {
  /** Null while it loads, and if that failed. */
  picture: CutPicture | null;
  mask: FillMaskStore;
  /** Not called after the window was closed. */
  onFilled(assetUrl: string): void;
}

/** Sends the requests of one open window, one at a time. */
export function useSmartFill({ picture, mask, onFilled }: SmartFillParts) {
  const { http } = useMediaEditor().stores;
  const isMounted = useIsMounted();
  const [isFilling, setIsFilling] = useState(false);
  const [message, setMessage] = useState('');
  const [prompt, setPrompt] = useState('');
  const drawn = useRef<DrawnFill>(null);

  /**
   * The same mask must give the same data, because the site recognises a repeated request by it. Null without a mask.
   */
  const draw = async (cut: CutPicture): Promise<DrawnFill | null> => {
    const painted = mask.getState();
    const { strokes } = painted;
    if (drawn.current?.strokes === strokes) return drawn.current;
    const canvas = maskCanvas(painted);
    if (!maskHasPaint(canvas)) return null;
    // The mask is encoded before the picture is drawn. While that runs, the browser can show that filling has begun,
    // but it cannot paint the page while a large picture is drawn.
    const maskText = await base64Of(canvas);
    const picture = drawn.current?.picture ?? (await cutPictureOf(cut));
    drawn.current = { strokes, picture, mask: maskText };
    return drawn.current;
  };
  const fill = async (cut: CutPicture): Promise<FillOutcome> => {
    try {
      const request = await draw(cut);
      return request
        ? await fillPicture(http, { ...request, prompt }, isMounted)
        : { message: NOTHING_PAINTED };
    } catch (error) {
      logError('Failed to draw the picture to fill:', error);
      return { message: error instanceof CanvasTooLarge ? PICTURE_TOO_LARGE : FILL_FAILED };
    }
  };

  return {
    isFilling,
    message,
    clearMessage: () => setMessage(''),
    prompt,
    setPrompt,
    async confirm() {
      if (isFilling) return;
      if (!picture) return setMessage(NOTHING_PAINTED);
      setIsFilling(true);
      setMessage('');
      const outcome = await fill(picture);
      if (!isMounted()) return;
      setIsFilling(false);
      if ('filled' in outcome) onFilled(outcome.filled.assetUrl);
      else setMessage(outcome.message);
    },
  };
}

/** The data of a request, except for the prompt. */
interface DrawnFill {
  strokes: readonly MaskStroke[];
  picture: string;
  mask: string;
}

const NOTHING_PAINTED = '請先塗抹要修改的地方';
const PICTURE_TOO_LARGE = '圖片太大，無法智慧填補。請先裁切圖片，或換一張較小的圖片。';
