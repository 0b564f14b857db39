/// <reference types="vite/client" />
import type {} from '#bridge/index.ts'; // declares window.qan
