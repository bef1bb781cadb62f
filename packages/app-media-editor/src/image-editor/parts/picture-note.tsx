import { Spinner } from '@velmora/ui/status/spinner';

export const PICTURE_FAILED = '圖片載入失敗，請關閉後再試一次';

/**
 * Shown in place of the picture while it loads or if that failed. The text 「載入中...」 appears after a delay, because the
 * canvas has already loaded most pictures, and the text would only flash.
 */
export const PictureNote = ({ hasFailed }: { hasFailed: boolean }) => (
  <div className="absolute inset-0 flex items-center justify-center px-4 text-muted">
    {hasFailed ? (
      <p role="alert" className="text-danger-ink">
        {PICTURE_FAILED}
      </p>
    ) : (
      <p role="status" className="flex items-center gap-2 transition-opacity delay-200 starting:opacity-0">
        <Spinner size="4" />
        載入中...
      </p>
    )}
  </div>
);
