import {
  strandedViewLines,
  VIEW_DELETION_MESSAGE,
  VIEW_DELETION_TITLE,
  type StrandedViews,
} from '@velmora/core/permission/stranded-views';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';

export interface ViewDeletionQuestionProps {
  views: StrandedViews;
  /** True while the confirmed request is running. */
  busy?: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

/** Asks for confirmation before a change after which the site deletes views. It is open while it is mounted. */
export const ViewDeletionQuestion = ({ views, ...question }: ViewDeletionQuestionProps) => (
  <ConfirmDialog
    {...question}
    open
    danger
    title={VIEW_DELETION_TITLE}
    message={VIEW_DELETION_MESSAGE}
    testId="view-deletion-question"
  >
    <StrandedViewList views={views} />
  </ConfirmDialog>
);

export const StrandedViewList = ({ views }: { views: StrandedViews }) => (
  <ul className="list-disc pl-5 wrap-anywhere">
    {strandedViewLines(views).map((line, at) => (
      <li key={at}>{line}</li>
    ))}
  </ul>
);
