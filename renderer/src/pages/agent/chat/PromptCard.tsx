export { PromptCard } from '../message/PromptCard.tsx';
