// Public configuration records.
import { calls, refuse } from '../call';
import { publicConfigurations } from '../catalogue/configurations';
import { nextExamination } from '../time';

/**
 * As a function, it refuses only when `??` finds no record or the switch reaches its default, not
 * while the module loads.
 */
const unknown = () => refuse('没有这条配置', 404);

export default calls({
  'GET /api/noToken/config/getById/:id': (call) => ({
    id: call.number('id'),
    context: publicConfigurations[call.number('id')] ?? unknown(),
  }),

  'GET /api/school/config/getById/:id': (call) => {
    switch (call.number('id')) {
      case 1:
        // The examination is looked up from the request's `now` and sent in milliseconds.
        return { id: 1, context: { examTime: nextExamination(call.now).getTime() } };
      case 2:
        return { id: 2, context: { publicOpenid: 'quorvi-notices' } };
      default:
        return unknown();
    }
  },
});
