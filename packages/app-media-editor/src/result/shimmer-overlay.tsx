/** Covers a cell whose picture is not there yet. A band of light runs across it. */
export const ShimmerOverlay = () => (
  <div aria-hidden className="absolute inset-0 overflow-hidden bg-primary-wash">
    <div className="light-band size-full" />
  </div>
);
