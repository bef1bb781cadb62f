import {
  EXECUTOR_MOVE_NONE,
  EXECUTOR_MOVE_SECTIONS,
  executorMoveListLine,
} from '@velmora/core/permission/move-words';
import { MoveConfirm, type MoveConfirmProps } from './move-confirm';

/** The question before an AI Agent, a skill, an MCP server or a table is moved. */
export function ExecutorMoveConfirm(props: Pick<MoveConfirmProps, 'question' | 'onCancel' | 'onConfirm'>) {
  return (
    <MoveConfirm
      {...props}
      sections={EXECUTOR_MOVE_SECTIONS}
      none={EXECUTOR_MOVE_NONE}
      listLine={executorMoveListLine(props.question.destination)}
    />
  );
}
