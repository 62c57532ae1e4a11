// The entry point of the contract viewer, a web page of its own that the signing page shows in a web view.
import '@/components/tokens.css';
import { dropStraySecondTaps } from '@/platform/doubleTap';
import { createApp } from 'vue';
import { documentAddress, windowHost } from './host';
import ContractViewer from './ContractViewer.vue';
import { openPdfDocument } from './pdfDocument';

const open = async () => openPdfDocument(documentAddress(location.search));

createApp(ContractViewer, { open, host: windowHost }).mount('#viewer');
dropStraySecondTaps();
// On a computer, the app that shows this page runs in a frame itself.
if (window.parent !== window.top) void import('@/components/layout/dragByMouse');
