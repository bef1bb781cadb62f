/** Covers a picture that has not loaded yet, with a moving band of light. */
export const ShimmerOverlay = () => (
  <div aria-hidden className="absolute inset-0 overflow-hidden bg-primary-wash">
    <div className="light-band size-full" />
  </div>
);
