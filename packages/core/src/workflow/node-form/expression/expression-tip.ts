export type ExpressionTip = 'saveFirst' | 'runFirst' | 'drag' | 'javascript';

export const TIP_WORDS: Record<ExpressionTip, string> = {
  saveFirst: '先儲存工作流，這裡才拿得到前面節點的資料。',
  runFirst: '先執行一次前面的節點，這裡才會有真實資料可以取用。',
  drag: '可以直接把左側「輸入資料」的欄位拖進來，不必自己輸入。',
  javascript: '{{ }} 裡面寫的是 JavaScript 運算式，例如 {{ $json.name }} 或 {{ $json.price * 2 }}。',
};

/**
 * The hint under an expression while it is being typed. The site calculates its result with the saved workflow, so that
 * a new node has no input yet.
 */
export function tipFor(hasInput: boolean, isUnsaved: boolean, body: string): ExpressionTip {
  if (!hasInput) return isUnsaved ? 'saveFirst' : 'runFirst';
  return body.trim() === '' ? 'drag' : 'javascript';
}
