/** How the person's visit to the site's sign-in page ended. */
export type SignInAnswer =
  /** The text after the "?" of the return address, as it came. */
  | { readonly kind: 'returned'; readonly query: string }
  | { readonly kind: 'refused' }
  | { readonly kind: 'timed-out' }
  | { readonly kind: 'cancelled' };
