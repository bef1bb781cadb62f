import {
  addDescription,
  DISABLED_CONTROLS,
  FOLLOWED_ATTRIBUTES,
  isNamedBy,
  NAMING_ATTRIBUTES,
} from './described-by';
import { followWords } from './followed-words';
import { removeUnusedHolders, holderOf, removeReasons } from './reason-holders';

/** The elements for which `describeDisabledByTips` was called. A control is described by the nearest one around it. */
const DESCRIBED_BOXES = new WeakSet<Element>();

/** Finds what must be checked after a change: disabled controls, and those that may have been disabled before. */
const READ_AGAIN = `${DISABLED_CONTROLS}, [aria-describedby]`;

/**
 * Lets screen readers tell why a control is disabled. Its description is the text of the nearest element with
 * `tipAttribute`, which may be the control itself or one around it within `box`. The descriptions are updated until
 * this is stopped. A change only affects the controls near it.
 */
export function describeDisabledByTips(box: Element, tipAttribute: string): { stop(): void } {
  const page = box.ownerDocument;
  let hasRemovedReasons = false;

  const words = followWords((control) => {
    describe(control);
    sweep();
  });
  const watch = new MutationObserver((changes) => {
    changes.forEach(read);
    sweep();
  });

  DESCRIBED_BOXES.add(box);
  describeWithin(box);
  watch.observe(box, {
    subtree: true,
    childList: true,
    attributeFilter: [...FOLLOWED_ATTRIBUTES, tipAttribute],
  });

  function read({ type, target, attributeName, addedNodes, removedNodes }: MutationRecord): void {
    if (type === 'childList') {
      for (const node of addedNodes) if (node instanceof Element) describeWithin(node);
      for (const node of removedNodes) {
        if (node instanceof Element && isDescribed(node)) hasRemovedReasons = true;
      }
    } else if (target instanceof Element && attributeName !== null) {
      if (attributeName === 'aria-describedby') describe(target);
      else if (NAMING_ATTRIBUTES.includes(attributeName) && attributeName !== tipAttribute) {
        if (target.matches(READ_AGAIN)) describe(target);
      } else describeWithin(target);
    }
  }

  function describeWithin(element: Element): void {
    if (element.matches(READ_AGAIN)) describe(element);
    element.querySelectorAll(READ_AGAIN).forEach(describe);
  }

  function describe(control: Element): void {
    if (boxOf(control) !== box) return;
    const reason = reasonOf(control);
    if (reason === '') words.unfollow(control);
    else words.follow(control);
    const id = reason === '' || isNamedBy(control, reason) ? undefined : holderOf(page, reason);
    if (removeReasons(page, control, id)) hasRemovedReasons = true;
    if (id !== undefined) addDescription(control, id);
  }

  function reasonOf(control: Element): string {
    if (!control.matches(DISABLED_CONTROLS)) return '';
    const tipped = control.closest(`[${tipAttribute}]`);
    return tipped && box.contains(tipped) ? (tipped.getAttribute(tipAttribute) ?? '').trim() : '';
  }

  function sweep(): void {
    if (!hasRemovedReasons) return;
    hasRemovedReasons = false;
    removeUnusedHolders(page);
  }

  return {
    stop() {
      watch.disconnect();
      words.stop();
      for (const element of [box, ...box.querySelectorAll('[aria-describedby]')]) {
        if (boxOf(element) === box) removeReasons(page, element);
      }
      DESCRIBED_BOXES.delete(box);
      removeUnusedHolders(page);
    },
  };
}

function boxOf(control: Element): Element | null {
  let around: Element | null = control;
  while (around && !DESCRIBED_BOXES.has(around)) around = around.parentElement;
  return around;
}

function isDescribed(element: Element): boolean {
  return element.hasAttribute('aria-describedby') || element.querySelector('[aria-describedby]') !== null;
}
