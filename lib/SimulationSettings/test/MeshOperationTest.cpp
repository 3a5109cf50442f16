/*
 * Tests mesh operations: the class chosen for each one on reading, the text form of nets and
 * layers, sharing between copied settings, and the parsing of counts and colon fields. Damaged
 * input is mixed with good input to show that the good parts survive.
 */
#include "Settings.h"

TEST(MeshOperation, IsReadInTheClassThatItsKeysTell) {
    auto operations = Read<MeshOperationList>(LR"(MeshOperations{MeshOperation{Type="kMeshSetupSkinDepth"}})");
    ReadInto(operations,
             LR"(MeshOperations{
        a{MeshOperation{Type="kMeshSetupSkinDepth" MaxLength="2mm" SkinDepth="1um"}}
        a{MeshOperation{Type="kMeshSetupLength" SkinDepth="1um"}}
        a{MeshOperation{MaxLength="2mm"}} a{MeshOperation{Type="kMeshSetupBase" MaxLength="2mm"}} a{} b=1})");
    // Stops the test on failure, since the lines below index into the list.
    ASSERT_EQ(operations.size(), 3u);
    // The cast to a reference throws if the object has another class, so the class is tested and
    // not just the stored type.
    EXPECT_EQ(dynamic_cast<LengthMeshOperation&>(*operations[1]).MaxLength, L"2mm");
    EXPECT_EQ(operations[1]->GetType(), MeshSetupType::kMeshSetupLength);
    EXPECT_TRUE(operations[0]->IsSameSettings(*operations[2]));
    EXPECT_FALSE(operations[0]->IsSameSettings(*operations[1]));
    // Assigning across classes is refused with a null pointer.
    EXPECT_EQ(operations[0]->AssignFrom(*operations[1]), nullptr);
}

TEST(MeshOperation, SkipsOnlyTheDamagedNetsAndLayers) {
    // Pieces end at semicolons and need three parts. The comma in "D[0,1]" makes four, "c" has no
    // layer and "f,g" no flag, so these are dropped. Names are trimmed, but the flag is not, so "
    // True" is read as false.
    const auto operation = Read<LengthMeshOperation>(
        LR"(MeshOperation{NetsLayers{NLString="D[0,1],L,True; a , b ,true;c,,True;d,e, True;f,g"}})");
    EXPECT_TRUE(Holds(Write(operation), LR"(NLString="a,b,True;d,e,False;")"));
    LengthMeshOperation other;
    other.AddNetLayer(L"A", L"B", true);
    EXPECT_FALSE(other.IsSameSettings(operation));
    other.AddNetLayer(L"D", L"E", false);
    EXPECT_TRUE(other.IsSameSettings(operation));
    other.AddNetLayer(L"VCC;GND", L"L", true);  // would come back as "GND"
    EXPECT_TRUE(Holds(Write(other), LR"(NLString="A,B,True;D,E,False;")"));
}

TEST(MeshOperation, IsSharedByCopiesOfTheSettings) {
    VORTSimulationSettings settings, twin;
    settings.AddMeshOperation(CreateMeshOperation(MeshSetupType::kMeshSetupLength));
    twin.AddMeshOperation(CreateMeshOperation(MeshSetupType::kMeshSetupLength));
    // Operations made separately count as different even when their contents match. After the
    // assignment both settings hold the same objects.
    EXPECT_FALSE(twin.IsSameSettings(settings));
    twin = settings;
    EXPECT_TRUE(twin.IsSameSettings(settings));
    settings.ClearMeshOperations();
    // Clearing one list leaves the other list and the operation in it alone.
    EXPECT_EQ(twin.MeshOperations.front()->GetItemName(), L"LengthMeshOperation");
}

TEST(MeshOperation, RoundsItsCountIntoRange) {
    // Halves go up, so 2.5 gives 3 and -2.5 gives -2. Too large a number stops at the largest int,
    // and text that is no number gives 0.
    for (const auto& [text, count] : {std::pair{L"2.5", 3}, {L"-2.5", -2}, {L"1e30", 2147483647}, {L"odd", 0}}) {
        SkinDepthMeshOperation operation;
        operation.NumMaxElem = text;
        EXPECT_EQ(operation.GetNumMaxElem(), count);
    }
}

TEST(MeshOperation, SplitsColonFields) {
    // Two fields fill the second and third, a fourth is ignored, and text without a colon fails
    // and leaves all three empty.
    for (const auto& [text, fields] : {std::pair{L"a:b", L"|a|b"}, {L"a:b:c:d", L"a|b|c"}, {L"a", L"||"}}) {
        AString first, second, third;
        EXPECT_EQ(SplitColonFields(text, first, second, third), AString(fields) != L"||");
        EXPECT_EQ(first + L"|" + second + L"|" + third, fields);
    }
}
