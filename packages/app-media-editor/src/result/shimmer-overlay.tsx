/** Covers a picture that has not loaded yet, with a still band of light. */
export const ShimmerOverlay = () => (
  <div
    aria-hidden
    className="absolute inset-0 bg-primary-wash bg-linear-to-r from-transparent via-primary/20 to-transparent dark:via-primary/30"
  />
);
