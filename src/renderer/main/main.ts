import '@velmora/ui/theme.css';
import { startTheProgram } from './start-the-program';

void startTheProgram();
