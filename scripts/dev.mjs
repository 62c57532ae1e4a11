// `npm run dev`: the sources without a build, and the local service beside them with a database of its own.
// Both follow every change of their files.
import { join } from 'node:path';
import { home, install } from './install.mjs';

await install();
const { createServer } = await import('vite');

const localService = {
  name: 'local-service',
  configureServer(server) {
    server.middlewares.use(async (request, response, next) => {
      try {
        const { answer, isServiceAddress } = await server.ssrLoadModule('/server/dev.ts');
        if (isServiceAddress(request.url)) await answer(request, response);
        else next();
      } catch (error) {
        next(error);
      }
    });
    server.httpServer.on('upgrade', async (request, connection, head) => {
      const { isServiceAddress, upgrade } = await server.ssrLoadModule('/server/dev.ts');
      if (isServiceAddress(request.url)) upgrade(request, connection, head);
    });
  },
};

/** The contract viewer has its own configuration, so a second dev server answers below its path. */
const contractViewer = {
  name: 'contract-viewer',
  async configureServer({ middlewares, httpServer }) {
    const viewer = await createServer({
      configFile: join(home, 'viewer.config.ts'),
      server: { middlewareMode: true, hmr: { server: httpServer } },
    });
    httpServer.once('close', () => viewer.close());
    middlewares.use((request, response, next) =>
      request.url.startsWith(viewer.config.base) ? viewer.middlewares(request, response, next) : next(),
    );
  },
};

const server = await createServer({
  root: home,
  plugins: [localService, contractViewer],
  server: { strictPort: true, host: 'localhost' },
});
const { giveUpPort, portOfEnvironment } = await server.ssrLoadModule('/server/environment.ts');
const command = 'npm run dev';
const port = portOfEnvironment(command);
await server.listen(port).catch(({ message }) => giveUpPort(port, `can't be used (${message})`, command));
console.log(`Quorvi考研, from its sources, is at http://localhost:${port}`);
