/*
 * Draws the message box and the path prompt through one shared function, `open`. It shows a modal
 * dialog in the layer, keeps keys and clicks from the page's handlers, and resolves its promise
 * with the answer of the chosen button or with the cancelled one.
 */
import type { Desk } from '../../shared/stand-in/desk';
import { type DeskLayer, element } from './desk-layer';

/** Simple versions of the system's message and file dialogs. */
export function createBoxes(layer: DeskLayer): Pick<Desk, 'showMessage' | 'askForPath'> {
  function open<Answer>(
    title: string,
    body: HTMLElement[],
    buttons: { label: string; answer: () => Answer; isDefault: boolean }[],
    cancelled: Answer,
  ): Promise<Answer> {
    return new Promise((resolve) => {
      // Read before `showModal`, which moves the focus.
      const focused = document.activeElement;
      // Modal, so that an open dialog of the page cannot take the focus.
      const veil = element('dialog', 'veil');
      const box = element('form', 'over box');
      const footer = element('footer');
      // The dialog must be closed before the focus is given back, because the page is inert while
      // a modal dialog is open.
      const end = (answer: Answer) => {
        listeners.abort();
        veil.close();
        veil.remove();
        if (focused instanceof HTMLElement) focused.focus();
        resolve(answer);
      };
      for (const { label, answer, isDefault } of buttons) {
        const button = element('button', '', label);
        // Only the default button submits the form, so a click on it and Enter in the input give
        // the same answer.
        button.type = isDefault ? 'submit' : 'button';
        button.autofocus = isDefault;
        if (!isDefault) button.addEventListener('click', () => end(answer()));
        else box.addEventListener('submit', () => end(answer()));
        footer.append(button);
      }
      // Without this, submitting the form would navigate the page.
      box.addEventListener('submit', (event) => event.preventDefault());
      // The page must not get the keys and clicks that are meant for a system dialog. Otherwise, Escape would close
      // the page's own dialog as well.
      const listeners = new AbortController();
      const capture = { capture: true, signal: listeners.signal };
      addEventListener(
        'keydown',
        (event) => {
          event.stopImmediatePropagation();
          // Other keys keep their default action, so typing still works. Escape during composition
          // belongs to the input method.
          if (event.key !== 'Escape' || event.isComposing) return;
          event.preventDefault();
          end(cancelled);
        },
        capture,
      );
      addEventListener('pointerdown', (event) => event.stopImmediatePropagation(), capture);
      box.append(element('h2', '', title), ...body, footer);
      veil.append(box);
      layer.add(veil);
      veil.showModal();
      (box.querySelector('input') ?? box.querySelector<HTMLElement>('[type=submit]'))?.focus();
    });
  }

  return {
    showMessage({ title, message, detail, buttons, defaultId, cancelId }) {
      // Without a title, the message becomes the heading and is not repeated below it.
      return open(
        title || message,
        [...(title && title !== message ? [element('p', '', message)] : []), element('p', '', detail)],
        buttons.map((label, index) => ({ label, answer: () => index, isDefault: index === defaultId })),
        cancelId,
      );
    },
    askForPath({ title, path }) {
      const input = element('input');
      input.value = path;
      // A path of only spaces is answered with null, just like a cancelled prompt.
      return open<string | null>(
        title,
        [input],
        [
          { label: '取消', answer: () => null, isDefault: false },
          { label: '確定', answer: () => input.value.trim() || null, isDefault: true },
        ],
        null,
      );
    },
  };
}
