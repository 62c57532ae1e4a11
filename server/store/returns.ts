// What a buyer chooses from and needs to know when she returns goods.
export const returnReasons = [
  '不想要了',
  '买错了规格或数量',
  '商品破损或缺页',
  '与描述不符',
  '发货太慢',
  '其他原因',
];

/** Where buyers send goods back to. */
export const returnAddress = {
  name: 'Quorvi 售后仓',
  phone: '13800000090',
  province: '湖北省',
  city: '武汉市',
  region: '江夏区',
  addressDetail: '书香路 66 号青禾物流园 2 号库',
};
