/**
 * For a button that its press removes together with its `item`, which would drop the focus to the page. The focus
 * goes to the next of `buttons` outside the item, else to the one before it, else to `otherwise`.
 */
export function focusBeside(
  item: Element | null,
  buttons: Iterable<HTMLElement>,
  otherwise?: HTMLElement | null,
): void {
  const others = [...buttons].filter((button) => !item?.contains(button));
  const next = others.find(
    (button) => item && item.compareDocumentPosition(button) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
  (next ?? others.at(-1) ?? otherwise)?.focus();
}
