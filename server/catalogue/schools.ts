// The schools for which students estimate their scores. They are made up.
export const schools = ['江城大学', '江城财经大学', '北岭理工大学', '云川师范大学', '海棠商学院'];
