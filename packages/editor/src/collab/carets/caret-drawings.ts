import { generatedFaceOf } from '@velmora/core/look/generated-face';
import type { ShownWriter } from '@velmora/core/web/collab/body-writers';
import { element } from '../../nodes/element';

export interface CaretPerson {
  name: string;
  colour: string;
}

export const CARET_MARK = 'data-remote-caret';

/** Hidden by its opacity, so that no text moves when a label appears or disappears. */
export const LABEL_HIDDEN = 'opacity-0';

const FACE_SIZE = 14;

/**
 * A label is drawn inside the text. These classes prevent it from becoming bold, italic or underlined like that text.
 */
const LABEL_CLASS =
  'pointer-events-none z-10 flex items-center gap-1 rounded-md rounded-tl-none px-1.5 py-0.5 font-sans text-xs font-normal tracking-normal whitespace-nowrap text-surface-3 not-italic no-underline select-none';

/** The bar has no width, so that the text after it does not move while the other person types. */
function caretBar(colour: string): HTMLElement {
  const bar = element('span', 'pointer-events-none -mx-px border-l-2 select-none');
  bar.style.borderColor = colour;
  return bar;
}

export function renderRemoteCaret({ name, colour }: CaretPerson): HTMLElement {
  const face = element('span', 'shrink-0 overflow-hidden rounded-full');
  face.innerHTML = generatedFaceOf(name, FACE_SIZE);

  const bar = caretBar(colour);
  bar.setAttribute(CARET_MARK, '');
  bar.append(labelOf(`fixed ${LABEL_HIDDEN}`, colour, face, name));
  return bar;
}

export function renderRemoteSelection({ colour }: CaretPerson) {
  return { class: 'rounded-xs', style: `background-color: color-mix(in oklab, ${colour} 30%, transparent)` };
}

/** The label of an agent or a workflow is always visible, unlike that of a person. */
export function renderWriterCaret({ key, name, colour }: ShownWriter): HTMLElement {
  const bar = caretBar(colour);
  bar.classList.add('relative');
  bar.setAttribute('data-writer-caret', key);
  bar.append(labelOf('absolute top-full -left-0.5', colour, name));
  return bar;
}

function labelOf(placing: string, colour: string, ...children: (Node | string)[]): HTMLElement {
  const label = element('span', `${LABEL_CLASS} ${placing}`, ...children);
  label.style.backgroundColor = colour;
  return label;
}
