// A list of pictures is stored as HTML, with an `img` for each address. This module writes and reads that HTML.
import { escapeHtml } from './escapeHtml';

/** A web address, or a path on the host that serves the uploads. */
const isPictureAddress = (address: string) => /^(https?:\/\/|\/(?![/\\]))/i.test(address);

/** The photos of a written answer. */
export const answerPictures = (addresses: string[]): string =>
  addresses
    .filter(isPictureAddress)
    .map((address) => address.replaceAll("'", '%27'))
    .map((address) => `<img src='${address}' class='wscnph' alt='' width='auto' height='auto' /><br />`)
    .join('');

/** The photos of the task that an essay was written for. */
export const essayPictures = (addresses: string[]): string =>
  addresses
    .filter(isPictureAddress)
    .map((address) => escapeHtml(address).replaceAll("'", '&#39;'))
    .map((address) => `\u200b<img src='${address}' alt='' width='500' height='auto' /> <br/>`)
    .join('');

/** The addresses of the pictures in any HTML. */
export const picturesIn = (html: string): string[] =>
  Array.from(
    html.matchAll(/<img(?=\s)[^<>]*?\ssrc=(['"])([^<>]*?)\1/gi),
    ([, , address = '']) => address,
  ).filter(isPictureAddress);
