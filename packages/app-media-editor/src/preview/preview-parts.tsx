/*
 * Holds the pieces that the picture and video dialogs share: texts for size and length, a labelled
 * fact, two ways to copy the prompt, and the close button. They keep no state, so the dialog
 * passes in what was copied and what a click does.
 */
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

/** For example "1024 × 768 像素". */
export const pictureSizeText = (width: number, height: number): string => `${width} × ${height} 像素`;

/** For example "8 秒" or "1 分 5 秒". */
export function clipDurationText(seconds: number): string {
  // Rounds before splitting, so that the seconds never reach 60: 59.6 becomes 60 and gives "1 分 0
  // 秒", not "60 秒". The input must be finite. There is no unit for hours, so 3600 gives "60 分 0
  // 秒".
  const whole = Math.round(seconds);
  const minutes = Math.floor(whole / 60);
  return minutes > 0 ? `${minutes} 分 ${whole % 60} 秒` : `${whole} 秒`;
}

export function PreviewFact({ label, value }: { label: string; value: string }) {
  return (
    <div>
      <p className="text-xs text-muted">{label}</p>
      <p>{value}</p>
    </div>
  );
}

export function CopyPromptButton({ copied, onCopy }: { copied: boolean; onCopy(): void }) {
  return (
    <Button variant="muted-link" className="self-end" onClick={() => onCopy()}>
      <Icon name={copied ? 'check' : 'copy'} className={copied ? 'text-success-ink' : undefined} />
      {copied ? '已複製提示詞' : '複製提示詞'}
    </Button>
  );
}

/** A click copies the prompt. There is also a button for it, which the keyboard can reach. */
export function PromptBox({ prompt, onCopy }: { prompt: string; onCopy(): void }) {
  // The box can be clicked even without a prompt, so onCopy must cope with an empty one, as the
  // copy of usePromptCopy does.
  return (
    <div className="space-y-1">
      <p className="text-xs text-muted">提示詞</p>
      <div
        data-test="prompt-box"
        onClick={() => onCopy()}
        className="max-h-32 cursor-pointer overflow-y-auto rounded-md border border-line bg-surface-4 px-3 py-2 wrap-anywhere"
      >
        {prompt ? (
          <p className="whitespace-pre-wrap select-all">{prompt}</p>
        ) : (
          <p className="text-muted">（無提示詞）</p>
        )}
      </div>
    </div>
  );
}

export function PreviewCloseButton({ onClose }: { onClose(): void }) {
  return <Button onClick={() => onClose()}>關閉</Button>;
}
