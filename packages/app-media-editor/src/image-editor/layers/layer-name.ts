import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { textRunsOf } from '@velmora/core/media-editor/image-editor/text-runs';

/** This is more than the panel can show. */
const MOST_CHARACTERS = 60;

/** Returns the name of a layer in the 「圖層」 panel. A text layer is named after its first line. */
export function layerName(layer: Layer): string {
  switch (layer.type) {
    case 'IMAGE':
      return '圖片';
    case 'DRAWING':
      return '繪圖';
    case 'TEXT':
      return firstLineOf(layer.content) || '文字';
    case 'UNKNOWN':
      return '無法顯示的圖層';
  }
}

function firstLineOf(content: string): string {
  for (const { pieces } of textRunsOf(content)) {
    let line = '';
    for (const piece of pieces) {
      if (typeof piece === 'object') line += piece.text;
      else if (line.trim() !== '') break;
    }
    if (line.trim() !== '') return line.trim().slice(0, MOST_CHARACTERS);
  }
  return '';
}
