// Pictures and sound. What the home tab reaches imports the single module, or all of these would come with it.
export { previewImage } from './previewImage';
