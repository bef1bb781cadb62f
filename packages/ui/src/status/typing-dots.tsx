/**
 * Draws three bouncing dots; the negative delays start two of them part-way through the 1.4 s
 * cycle, so they are out of step at once.
 */
const DOT_DELAYS = ['-0.32s', '-0.16s', '0s'];

/** Shown until an answer starts. */
export function TypingDots() {
  return (
    <div data-test="typing-dots" className="flex h-7 items-center gap-1">
      {DOT_DELAYS.map((animationDelay) => (
        <span
          key={animationDelay}
          className="size-1.5 animate-bounce rounded-full bg-muted [animation-duration:1.4s]"
          style={{ animationDelay }}
        />
      ))}
    </div>
  );
}
