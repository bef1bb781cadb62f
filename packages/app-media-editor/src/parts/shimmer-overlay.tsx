/** Covers a cell whose picture is not there yet. */
export const ShimmerOverlay = () => <div aria-hidden className="absolute inset-0 bg-primary-wash" />;
