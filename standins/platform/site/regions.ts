/** Provinces with their cities, and some districts of each; one city has none. */
const tree: Record<string, Record<string, string>> = {
  北京市: { 市辖区: '东城区 西城区 朝阳区 海淀区 丰台区 通州区' },
  天津市: { 市辖区: '和平区 河东区 河西区 南开区' },
  河北省: { 石家庄市: '长安区 桥西区 新华区', 唐山市: '路南区 路北区', 保定市: '竞秀区 莲池区' },
  辽宁省: { 沈阳市: '和平区 沈河区 皇姑区', 大连市: '中山区 西岗区 甘井子区' },
  黑龙江省: { 哈尔滨市: '道里区 南岗区 道外区', 大庆市: '萨尔图区 龙凤区' },
  上海市: { 市辖区: '黄浦区 徐汇区 长宁区 静安区 浦东新区' },
  江苏省: {
    南京市: '玄武区 秦淮区 鼓楼区',
    苏州市: '虎丘区 吴中区 姑苏区',
    无锡市: '滨湖区 梁溪区',
  },
  浙江省: {
    杭州市: '上城区 拱墅区 西湖区 滨江区 余杭区',
    宁波市: '海曙区 江北区 鄞州区',
    温州市: '鹿城区 龙湾区 瓯海区',
  },
  福建省: { 福州市: '鼓楼区 台江区 仓山区', 厦门市: '思明区 湖里区 集美区' },
  山东省: { 济南市: '历下区 市中区 天桥区', 青岛市: '市南区 市北区 崂山区' },
  湖北省: { 武汉市: '江岸区 武昌区 洪山区', 宜昌市: '西陵区 伍家岗区' },
  湖南省: { 长沙市: '芙蓉区 天心区 岳麓区', 岳阳市: '岳阳楼区 君山区' },
  广东省: {
    广州市: '越秀区 天河区 番禺区 海珠区',
    深圳市: '福田区 南山区 宝安区 罗湖区',
    东莞市: '',
    珠海市: '香洲区 斗门区 金湾区',
  },
  重庆市: { 市辖区: '渝中区 江北区 南岸区 沙坪坝区' },
  四川省: { 成都市: '锦江区 武侯区 成华区', 绵阳市: '涪城区 游仙区' },
  陕西省: { 西安市: '碑林区 莲湖区 雁塔区', 咸阳市: '秦都区 渭城区' },
}

/**
 * The tree is kept as a flat list in which each row names its parent, so one level can be picked
 * by `pid` alone.
 */
interface Region {
  id: number
  pid: number
  name: string
  /** 1 province, 2 city, 3 district. */
  level: number
}

/** A region's number begins with that of its parent. */
const regions: Region[] = Object.entries(tree).flatMap(([province, cities], place) => {
  // Numbers start at 11, so the third province is 13, its first city 1301 and that city's first
  // district 130101. They follow from the position: a new entry in the middle of the tree
  // renumbers those after it.
  const provinceId = place + 11
  return [
    { id: provinceId, pid: 0, name: province, level: 1 },
    ...Object.entries(cities).flatMap(([city, districts], cityPlace) => {
      const cityId = provinceId * 100 + cityPlace + 1
      // Splitting an empty string gives one empty name, which the filter drops, so a city without
      // districts gets no rows of level 3.
      const names = districts.split(' ').filter(Boolean)
      return [
        { id: cityId, pid: provinceId, name: city, level: 2 },
        ...names.map((name, districtPlace) => ({
          id: cityId * 100 + districtPlace + 1,
          pid: cityId,
          name,
          level: 3,
        })),
      ]
    }),
  ]
})

/**
 * 0 gives the provinces. A district or an unknown number gives an empty list.
 */
export const regionsBelow = (parent: number) => regions.filter(({ pid }) => pid === parent)
