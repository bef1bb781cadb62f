/** Covers the place of a result that is being generated. `progress` is between 0 and 100. */
export function GeneratingProgress({ progress }: { progress: number }) {
  const percent = Math.floor(progress);
  return (
    <div
      role="progressbar"
      aria-label="生成進度"
      aria-valuenow={percent}
      className="absolute inset-0 flex items-center justify-center text-xl font-semibold text-primary-ink"
    >
      {percent}%
      <div
        data-test="generating-bar"
        style={{ width: `${progress}%` }}
        className="absolute bottom-0 left-0 h-1 bg-primary transition-[width] duration-300 ease-out"
      />
    </div>
  );
}
