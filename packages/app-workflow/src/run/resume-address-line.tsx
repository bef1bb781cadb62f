/*
 * Offers the way to continue a run, chosen by `kind`. A 'webhook' address is written out with a
 * button that copies it; any other kind is taken for a form, which opens in another window.
 */
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { Button } from '@velmora/ui/button/button';

/**
 * The field may be null on a run, so a caller has to check it first, as `RunNodeList` does.
 */
type Address = NonNullable<WorkflowRun['resume_address']>;

/** The address that continues a waiting run: another program calls it, or a person fills in its form. */
export const ResumeAddressLine = ({ address: { kind, url } }: { address: Address }) => (
  <div className="pb-1.5 pl-8 text-xs text-muted">
    {kind === 'webhook' ? <WebhookAddress url={url} /> : <FormAddress url={url} />}
  </div>
);

function WebhookAddress({ url }: { url: string }) {
  const { copy, justCopied } = useCopy();
  return (
    <>
      <p>呼叫這個網址，執行就會繼續：</p>
      <p className="font-mono break-all text-ink">{url}</p>
      <Button variant="link" className="py-0 text-xs" onClick={() => void copy(url)}>
        {justCopied() ? '已複製' : '複製'}
      </Button>
    </>
  );
}

const FormAddress = ({ url }: { url: string }) => (
  <>
    <p>填完這份表單，執行就會繼續：</p>
    <Button asChild variant="link" className="py-0 text-xs">
      <a href={url} target="_blank" rel="noopener noreferrer">
        開啟表單
      </a>
    </Button>
  </>
);
