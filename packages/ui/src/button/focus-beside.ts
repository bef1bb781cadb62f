/**
 * For a button whose press removes it together with its `item`, so that the focus would be lost. It goes to the next of
 * `buttons` outside of the item, or the one before it, or `otherwise`.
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
