export { EngineLogsButton } from './EngineLogsButton.tsx';
