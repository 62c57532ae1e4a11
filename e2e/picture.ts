// `npm run picture`: makes the README's picture of the app, art/app.png.
import { fileURLToPath } from 'node:url';
import { openPhone, signIn, startApp } from './browser';
import { practiceUrl } from './steps/practiceUrl';

const shown = ['/pages/index/index', '/pages/practiceNew/practiceNew', practiceUrl(10)];

const app = await startApp();
const phone = await openPhone();
await signIn(phone, app);
const screens: string[] = [];
for (const url of shown) {
  await phone.page.goto(`${app.address}/#${url}`);
  // Long enough for everything to have come, and for what moves to rest.
  await phone.page.waitForTimeout(4000);
  screens.push((await phone.page.screenshot()).toString('base64'));
}
// Away from the app, whose content policy allows no style of others.
await phone.page.goto('about:blank');
await phone.page.setViewportSize({ width: 1290, height: 904 });
await phone.page.setContent(`
  <style>
    body { display: flex; justify-content: space-between; margin: 0; padding: 30px; background: #eceef1 }
    img { border-radius: 28px; box-shadow: 0 8px 30px rgb(0 0 0 / 15%) }
  </style>
  ${screens.map((screen) => `<img src="data:image/png;base64,${screen}">`).join('')}`);
await phone.page.screenshot({ path: fileURLToPath(new URL('../art/app.png', import.meta.url)) });
await phone.close();
await app.stop();
