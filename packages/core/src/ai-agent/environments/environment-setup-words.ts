/** The texts for a Cloud Environment's Setup Script, its variables and its last run. */
export const ENVIRONMENT_SETUP_WORDS = {
  setupScript: '設定腳本',
  setupScriptHelp:
    '新的沙盒第一次有 AI 的工作之前，會先在環境的資料夾裡執行這段 bash 腳本；腳本改過之後，下一次工作之前會再執行一次。最多執行 10 分鐘，執行的時間會花點數。',
  environmentVariables: '環境變數',
  environmentVariablesHelp: '每行一個，寫成 NAME=value。AI 執行的指令與設定腳本讀得到。',
  plainTextWarning: '這些值以明文保存，AI 與它執行的每一個指令都讀得到，只放你願意讓它們讀到的金鑰。',
  notRead: '讀不到設定腳本與環境變數，請連線後再試。',
  lastRun: '上一次執行',
  // oxlint-disable-next-line velmora/none-words-need-read -- only shown once the setup has been read
  notYetRun: '還沒有執行過。',
  noOutput: '（沒有輸出）',
  conversation: (title: string) => `對話：${title}`,
} as const;
