import {
  strandedViewLines,
  VIEW_DELETION_MESSAGE,
  VIEW_DELETION_TITLE,
  type StrandedViews,
} from '@velmora/core/permission/stranded-views';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';

export interface ViewDeletionQuestionProps {
  views: StrandedViews;
  /** The answer is on its way to the site. */
  busy?: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

/** Asks before a change after which the site deletes views. It is open for as long as it is drawn. */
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
