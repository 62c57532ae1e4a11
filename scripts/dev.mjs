// `npm run dev`: the sources without a build, and the local service beside them with a database of its own.
// Both follow every change of their files.
import { home, install } from './install.mjs';

install();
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

const port = Number(process.env.PORT ?? 21000);
const server = await createServer({
  root: home,
  plugins: [localService],
  server: { port, strictPort: true, host: 'localhost' },
});
await server.listen();
console.log(`Quorvi考研, from its sources, is at http://localhost:${port}`);
