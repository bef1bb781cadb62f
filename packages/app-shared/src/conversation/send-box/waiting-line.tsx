/** Below a message that is not being sent yet. */
export const WaitingLine = () => <p className="text-xs text-muted">等待送出</p>;
