export { MarkdownContent } from '../message/markdown/MarkdownContent.tsx';
