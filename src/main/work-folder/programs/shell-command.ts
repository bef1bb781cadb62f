import type { ProgramHost } from './program-host';
import { windowsSystemProgram } from './program-paths';

/**
 * Makes PowerShell write UTF-8, including files that a command writes with ">". Otherwise they would be UTF-16, which
 * the agent treats as binary. Progress reports are turned off, because they would appear as XML on the error stream.
 */
const WINDOWS_OUTPUT_IN_UTF8 =
  "$ProgressPreference = 'SilentlyContinue'; " +
  "$PSDefaultParameterValues['Out-File:Encoding'] = 'utf8'; " +
  '$OutputEncoding = [Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false';

/** Returns the program and its arguments that run a command in the computer's shell. */
export function shellCommand(
  command: string,
  { platform, env }: Pick<ProgramHost, 'platform' | 'env'>,
): { program: string; args: string[] } {
  if (platform !== 'win32')
    return { program: platform === 'darwin' ? '/bin/zsh' : '/bin/sh', args: ['-c', command] };
  // An encoded command cannot be changed by the quoting rules of the command line.
  const encoded = Buffer.from(`${WINDOWS_OUTPUT_IN_UTF8}\n${command}`, 'utf16le').toString('base64');
  return {
    program: windowsSystemProgram('WindowsPowerShell\\v1.0\\powershell.exe', env),
    args: ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-EncodedCommand', encoded],
  };
}
