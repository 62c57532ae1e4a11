// What the shop shows: its products, and the groups that a buyer can join.
import { productById, products } from './goods';
import { openGroupsOf } from './groups';
import { storeCalls } from './orderSteps';

export default storeCalls({
  'GET /api/noToken/appPage/:page/:size': (call) => call.page(call.records(products).where().toReversed()),

  'GET /api/noToken/wxGetProductById/:id': (call) => productById(call, call.number('id')),

  'GET /api/order/pintuan/getPtOrderList/:productId': (call) => openGroupsOf(call, call.number('productId')),
});
